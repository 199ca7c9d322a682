#pragma once

#include <optional>

#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// A car card of some grade, and how many of them.
class CarCardCellView final : public Lumo::InjectContextBehaviour {
public:
    CarCardCellView();
    ~CarCardCellView() override;

    void Render(std::optional<Models::GradeType> gradeType, int amount);

private:
    Engine::Task<> RenderAsync(std::optional<Models::GradeType> gradeType, int amount);

    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Text, _amountText);
    INJECT(Services::IAssetsService, _assetsService);
};

// Skill points for the pilot on a shield, which rocks gently.
class MetascoreCardCellView final : public Lumo::InjectContextBehaviour {
public:
    MetascoreCardCellView();
    ~MetascoreCardCellView() override;

    void Render(Models::GradeType gradeType, bool isLock, int amount);  // for any surface
    void Render(Models::SurfaceType surfaceType, Models::GradeType gradeType, bool isLock, int amount);
    void SetText(std::string text);

private:
    void OnInjectComplete() override;
    void OnDestroy() override;
    Engine::Task<> RenderAsync(Models::SurfaceType surfaceType, Models::GradeType gradeType, bool isLock, int amount);

    VALUE(float, _duration, 1.6f);  // seconds from one side to the other
    VALUE(Engine::Vector3, _rotate, {0.0f, 0.0f, 3.0f});
    FIELD(Engine::Image, _bgImage);
    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Text, _amountText);
    INJECT(Services::IAssetsService, _assetsService);
    Engine::Tween _rotateTween;
};

}
