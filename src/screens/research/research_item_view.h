#pragma once

#include "common/assets_service.h"
#include "engine/core/stream.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/progress.h"
#include "screens/parts/car_surface_view.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

// A photograph is loaded while the player scrolls on: its image is switched off until then.
Engine::Task<> ShowPicture(Engine::Image& image, std::string name);

// One thing that a stop of the road gives, with a mark for what the player has already.
class ResearchItemView : public Lumo::InjectContextBehaviour {
public:
    virtual void Render(Models::Shared<Models::IUnlockable> unlockable, int cups, bool isUnlocked);
    // Where the tile stands, with each tap on it.
    Engine::Stream<Engine::Vector2>& ClickListener() { return _onClickSubject; }

protected:
    FIELD(Engine::Button, _button);

private:
    Engine::SubscriptionSlot _click;
    Engine::Subject<Engine::Vector2> _onClickSubject;
};

class ResearchBoxItemView final : public ResearchItemView {
public:
    void Render(Models::Shared<Models::IUnlockable> unlockable, int cups, bool isUnlocked) override;

private:
    Engine::Task<> RenderAsync(std::string boxId);

    FIELD(Engine::Image, _itemIcon);
    FIELD(Engine::SceneObject, _check);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IBoxesService, _boxesService);
};

class ResearchCarItemView final : public ResearchItemView {
public:
    void Render(Models::Shared<Models::IUnlockable> unlockable, int cups, bool isUnlocked) override;

private:
    Engine::Task<> RenderAsync(std::string carId);

    FIELD(Engine::Image, _carIcon);
    FIELD(Engine::Image, _carGradeIcon);
    FIELD(Engine::SceneObject, _check);
    FIELD(CarSurfaceView, _carSurfaceView);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);
};

class ResearchCollectableItemView final : public ResearchItemView {
public:
    void Render(Models::Shared<Models::IUnlockable> unlockable, int cups, bool isUnlocked) override;

private:
    Engine::Task<> RenderAsync(Models::Collectable collectable);

    FIELD(Engine::Image, _bgImage);
    FIELD(Engine::Image, _itemIcon);
    FIELD(Engine::Text, _itemText);
    FIELD(Engine::SceneObject, _check);
    VALUE(Engine::SpritePtr, _navySprite);
    VALUE(Engine::SpritePtr, _violetSprite);  // of hard currency
    INJECT(Services::IAssetsService, _assetsService);
};

class ResearchTrackItemView final : public ResearchItemView {
public:
    void Render(Models::Shared<Models::IUnlockable> unlockable, int cups, bool isUnlocked) override;

private:
    Engine::Task<> RenderAsync(std::string trackId);

    FIELD(Engine::Image, _previewImage);
    FIELD(Engine::SceneObject, _lockObject);
    INJECT(Services::IAssetsService, _assetsService);
};

// All that one rank gives: tracks in a row of their own.
class ResearchItemsView final : public Lumo::InjectContextBehaviour {
public:
    void Render(Models::Shared<Models::IResearchable> researchable);  // a rank; null for an empty row
    Engine::Stream<Engine::Vector2>& ClickListener() { return _onClickSubject; }

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::Rank> rank);
    Engine::Ref<ResearchItemView> CreateItem(Models::ResearchType type);

    FIELD(Engine::SceneObject, _collectableParent);
    FIELD(Engine::SceneObject, _trackParent);
    TEMPLATE_FIELD(ResearchItemView, _carItem);
    TEMPLATE_FIELD(ResearchItemView, _boxItem);
    TEMPLATE_FIELD(ResearchItemView, _collectableItem);
    TEMPLATE_FIELD(ResearchItemView, _trackItem);
    INJECT(Services::IProgressService, _progressService);
    Engine::Subject<Engine::Vector2> _onClickSubject;
};

}
