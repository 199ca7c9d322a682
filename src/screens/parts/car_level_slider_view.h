#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct ICarService;
}

namespace Tavren::Ui {

// A car's cards against what its next level needs:
//   <CarLevelSliderView name="_slider" template="boxes/CarLevelSlider" size="260 60"/>
class CarLevelSliderView final : public Lumo::InjectContextBehaviour {
public:
    struct Options {
        bool WithProgress = false;      // the bar alone
        bool WithIndicator = false;     // nothing but the arrow, once there are enough cards
        bool WithRecount = false;       // the number counts up while the bar moves
        bool WithFullProgress = false;  // bar and number
    };
    static constexpr float RenderDuration = 0.3f;  // seconds of a recount
    static constexpr float LevelUpDuration = 1.0f;
    static constexpr float LevelUpDelay = 0.4f;

    CarLevelSliderView();
    ~CarLevelSliderView() override;

    // Finishes when the bar has moved from the cards before to those after.
    Engine::Task<> RenderAsync(Models::Shared<Models::CarRewardResult> result, bool isBonus, Options options);
    void Render(Models::Shared<Models::Car> car, Options options);
    // The cards are spent: the bar runs empty, then shows the next level. For one that has been rendered.
    void RenderLevelUpEffect(Models::Shared<Models::Car> car);
    void SetSliderState(float value);  // 0 empty, 1 full

private:
    Engine::Task<> ShowAsync(Models::Shared<Models::Car> car, Options options);
    Engine::Task<> LevelUpAsync(Models::Shared<Models::Car> car);
    void ShowTopLevel();
    void StopMoving();

    VALUE(Engine::SpritePtr, _blueFillSprite);
    VALUE(Engine::SpritePtr, _greenFillSprite);
    FIELD(Engine::Text, _text);
    FIELD(Engine::Slider, _levelSlider);
    FIELD(Engine::Image, _fillImage);
    FIELD(Engine::SceneObject, _readyArrow);
    INJECT(Services::ICarService, _carService);
    Engine::Tween _slide;
    Engine::Tween _recount;
    Engine::SubscriptionSlot _following;  // the bar, so that it turns green in the moment in which it is full
};

}
