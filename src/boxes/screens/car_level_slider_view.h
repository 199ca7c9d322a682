#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// A car's cards against what its next level needs.
class CarLevelSliderView final : public Lumo::InjectContextBehaviour {
public:
    struct Options {
        bool WithProgress = false;
        bool WithIndicator = false;
        bool WithRecount = false;
        bool WithFullProgress = false;
    };

    // Finishes when the bar has moved from the cards before to those after.
    Engine::Task<> RenderAsync(Models::Shared<Models::CarRewardResult> result, bool isBonus, Options options);
    void Render(Models::Shared<Models::Car> car, Options options);
    void RenderLevelUpEffect(Models::Shared<Models::Car> car);
    void SetSliderState(float value);  // 0 empty, 1 full
};

}
