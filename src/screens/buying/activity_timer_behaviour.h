/*
 * An activity comes in through Render, and presses and states leave through two separate streams.
 * The loop and the click handler both work on the argument that Render kept last.
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IVirtualTimeService;
}

namespace Tavren::Ui {

enum class ActivityTimerState { Unknown, InProgress, ReadyToComplete };
ENUM_NAMES(ActivityTimerState, Unknown, InProgress, ReadyToComplete)

struct ActivityTimerContext {
    // May be null: Render then changes no state, and the loop leaves the text alone.
    Models::Shared<Models::IActivity> Activity;
};

struct ActivityTimerResult {
    // Empty when the button is pressed before an activity was given to it.
    std::optional<std::string> ActivityId;
};

// A small button with nothing but the time that an activity still takes.
class ActivityTimerBehaviour final : public ContextButtonBehaviour {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds

    void Render(Models::Shared<ActivityTimerContext> args);
    Engine::Stream<ActivityTimerResult>& ActivityButtonListener() { return _onClickSubject; }
    // Unknown until the first Render that gets as far as the activity's state. The interval loop
    // never sets it, so a change shows here only after another Render.
    Engine::Stream<ActivityTimerState>& LatestStateListener() { return _latestStateProperty; }

private:
    void OnInjectComplete() override;
    void OnEnable() override;
    void OnFocus(bool hasFocus) override;
    Engine::Task<> OnButtonClick() override;
    void OnIntervalLoop();

    FIELD(Engine::Text, _timerText);
    FIELD(Engine::SceneObject, _content);
    INJECT(Services::IVirtualTimeService, _timeService);

    Models::Shared<ActivityTimerContext> _lastRenderArgs;
    Engine::Subject<ActivityTimerResult> _onClickSubject;
    Engine::Property<ActivityTimerState> _latestStateProperty{ActivityTimerState::Unknown};
};

}
