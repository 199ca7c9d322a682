#pragma once

#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "screens/parts/car_surface_view.h"

namespace Tavren::Ui {

// The player's car with its boost: how often it can still be used, and how much of the running one is left.
class BuffViewBehaviour final : public Lumo::InjectContextBehaviour {
public:
    BuffViewBehaviour();
    ~BuffViewBehaviour() override;

    Models::Shared<Models::CoreContext> UnsafeCoreContext;  // without one, nothing is shown

    // Both fill the panel on their own.
    void Render();
    void SetBarActive(bool isActive);
    void UpdateBarValue(float value);  // the used part, 0 to 1
    void UpdateBuffCount(int count);
    void UpdateArrowsSprite(const Engine::SpritePtr& sprite);  // null leaves the one there is

private:
    Engine::Task<> RenderAsync();
    Engine::Task<> SetBarActiveAsync(bool isActive);
    Engine::Task<Models::Shared<Models::CarLevel>> LevelAsync();

    FIELD(Engine::Animator, _animator);  // with the trigger "Upgrade"
    FIELD(Engine::Image, _gradeImage);
    FIELD(Engine::Image, _carIcon);
    FIELD(Engine::Image, _buffIcon);
    FIELD(Engine::Image, _sliderBackImage);
    FIELD(Engine::Image, _sliderFillingImage);
    FIELD(Engine::Image, _countPanelImage);
    FIELD(Engine::Image, _glowImage);
    FIELD(Engine::Slider, _barSlider);
    FIELD(Engine::Text, _useCountText);
    FIELD(Engine::SceneObject, _infinity);
    FIELD(Engine::SceneObject, _notActivePanel);
    FIELD(CarSurfaceView, _carSurfaceView);
    VALUE(Engine::Vector2, _buffIconPosDefault, {-10.0f, 0.0f});
    VALUE(Engine::Vector2, _buffIconPosInfinity, {-22.0f, 0.0f});
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAssetsService, _assetsService);
};

}
