#pragma once

#include "engine/motion/tween.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"
#include "screens/race/scene/nitro_button_behaviour.h"

namespace Tavren::Services {
struct ITutorialService;
}

namespace Tavren::Scenes {

// The lessons of the very first race: a tip while the cars drive, then nitro. For that the race comes slowly to a
// standstill, until the player has pressed the button or its key. The game's time belongs to it meanwhile.
class CoreTutorialBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float Delay = 5.0f;     // seconds between the two lessons
    static constexpr float Duration = 5.0f;  // of the slow-down
    static constexpr float TimeOrigin = 1.0f;
    static constexpr float TimeTarget = 0.0f;
    static constexpr float FixedOrigin = 0.02f;  // the physics step
    static constexpr float FixedTarget = 0.001f;
    static constexpr float TipPosY = 1750.0f;

    // Ends the lessons where they are. Time stays as it is: whoever ends the race sets it.
    void Dispose();

private:
    using Flow = Engine::Task<> (CoreTutorialBehaviour::*)();

    void OnInjectComplete() override { Engine::Start(BeginAsync()); }
    void OnDestroy() override { Dispose(); }
    Engine::Task<> BeginAsync();
    Engine::Task<> Render();
    Engine::Task<> PlayNitroStep();
    Engine::Task<> NextStep();
    Engine::Task<> Completed();
    // Until the player has done it.
    Engine::Task<> ShowAsync(Models::Shared<Models::TutorialStepContext> step);
    void SlowDown();
    void RestoreTime();
    void PerformStep();
    // Starts the flow unless the lessons are over by then.
    std::function<void()> Later(Flow flow);

    FIELD(Ui::NitroButtonBehaviour, _nitroButton);
    INJECT(Services::ITutorialService, _tutorialService);
    Engine::Tween _sequence;
    Engine::SubscriptionSlot _disposable;
    Engine::SubscriptionSlot _key;
    bool _isShown = false;
    bool _isOver = false;
};

}
