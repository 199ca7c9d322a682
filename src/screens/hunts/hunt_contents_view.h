/*
 * Provides the list of a hunt's possible rewards, its rows, and the scenery that HuntOverlay
 * switches by step type. The list gathers its rewards as Value entries, and the two hunt types
 * differ just in how they gather them. A row is drawn by one of its three Render methods, which
 * share Show for the picture and the count.
 */
#pragma once

#include <optional>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/box.h"
#include "model/hunt.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarService;
struct IHuntService;
struct IProgressService;
}

namespace Tavren::Ui {

// The scenery of one kind of steps.
class HuntBackgroundView final : public Engine::Behaviour {
public:
    // Looked up by HuntOverlay, which falls back to its first background when no type matches.
    Models::HuntStepType Type() const { return _type; }
    Engine::SceneObject& Root() const { return *_root; }

private:
    VALUE(Models::HuntStepType, _type, Models::HuntStepType::Hill);
    FIELD(Engine::SceneObject, _root);
};

// Something that may be found, and how much of it.
class HuntContentsItemView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Task<> RenderCollectables(Models::CollectableType type, int count);
    Engine::Task<> RenderCardAsync(std::optional<Models::GradeType> grade, int count);
    Engine::Task<> RenderSurfaceAsync(Models::SurfaceType surface, std::optional<Models::GradeType> grade, int count);

private:
    // Leaves one of the three main pictures on; the surface image is not switched here.
    void Show(const Engine::Image& shown, int count);

    FIELD(Engine::Text, _contText);
    FIELD(Engine::Image, _collectableImage);
    FIELD(Engine::Image, _cardsImage);
    FIELD(Engine::Image, _shieldImage);
    FIELD(Engine::Image, _surfaceImage);
    INJECT(Services::IAssetsService, _assetsService);
};

// What the step can still give: all that is left in a hunt for keys, the most that the idol's box may hold in one for
// idols.
class HuntContentsView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Task<> RenderAsync();

private:
    struct Value {
        // Entries left at None are dropped before summing.
        Models::BoxRewardType Kind = Models::BoxRewardType::None;
        std::optional<Models::GradeType> Grade;
        // Cards or points, added up over entries of equal kind and grade.
        int Count = 0;
    };
    void OnInjectComplete() override;
    Engine::Task<> RenderKeysAsync();
    Engine::Task<> RenderIdolsAsync();
    // Expects a reward that is not null; a surface takes precedence over a car.
    Engine::Task<Value> ValueOfAsync(Models::Shared<Models::BoxRewardResult> reward);
    Engine::Task<> RenderItemsAsync(std::string title, std::vector<Value> values,
                                    Models::CompositeCollectable collectables);
    Models::GradeType SurfaceGrade(int count);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _itemsText);
    // Copied under the parent for each row.
    TEMPLATE_FIELD(HuntContentsItemView, _itemTemplate);
    FIELD(Engine::SceneObject, _parent);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IHuntService, _huntService);
    INJECT(Services::IProgressService, _progressService);
    std::string _itemsFmt;
};

}
