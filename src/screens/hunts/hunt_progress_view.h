/*
 * Declares a panel that shows hunt progress and a countdown, and passes taps on its two buttons to
 * whoever subscribes. The owner calls RenderAsync to fill it and start the countdown.
 */
#pragma once

#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Services {
struct IHuntService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// How far the hunt has come, and the time that is left for its step.
class HuntProgressView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds

    Engine::Stream<Engine::Unit>& InfoClickListener() { return _onInfoClickSubject; }
    Engine::Stream<Engine::Unit>& BoxClickListener() { return _onBoxClickSubject; }
    Engine::Task<> RenderAsync();

private:
    void OnInjectComplete() override;
    // Stops the countdown with the view. Enabling it again does not restart it; RenderAsync has to
    // be called once more.
    void OnDisable() override { _interval.Clear(); }
    Engine::Task<> OnIntervalLoop();

    FIELD(Engine::Button, _infoButton);
    FIELD(Engine::Button, _boxButton);
    FIELD(Engine::SceneObject, _keyLayout);
    FIELD(Engine::SceneObject, _idolLayout);
    FIELD(Engine::Text, _timeText);
    FIELD(Engine::Slider, _progressSlider);
    FIELD(Engine::Text, _progressText);
    INJECT(Services::IHuntService, _huntService);
    INJECT(Services::IVirtualTimeService, _timeService);
    // Holds at most one countdown: RenderAsync clears it before setting a new one.
    Engine::SubscriptionSlot _interval;
    Engine::Subject<Engine::Unit> _onInfoClickSubject;
    Engine::Subject<Engine::Unit> _onBoxClickSubject;
};

}
