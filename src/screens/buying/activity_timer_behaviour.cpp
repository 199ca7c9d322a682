/*
 * Draws the time an activity has left and turns a press into a result that carries its id. Render
 * keeps its argument and sets the state, while a loop that runs as long as the button is enabled
 * rewrites the time in between. Enabling and regaining focus feed the kept argument through Render
 * again, which does nothing until there is one.
 */
#include "screens/buying/activity_timer_behaviour.h"

#include "engine/scene/world.h"
#include "model/activity.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ActivityTimerBehaviour)

using Models::ActivityState;

void ActivityTimerBehaviour::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
}

void ActivityTimerBehaviour::OnEnable() {
    Engine::Every(DefaultInterval, [this] { OnIntervalLoop(); }).Until(EnabledLife());
    Render(_lastRenderArgs);
}

void ActivityTimerBehaviour::OnFocus(bool hasFocus) {
    if (hasFocus) Render(_lastRenderArgs);
}

void ActivityTimerBehaviour::Render(Models::Shared<ActivityTimerContext> args) {
    if (!args) return;
    _lastRenderArgs = std::move(args);
    const Models::IActivity* activity = _lastRenderArgs->Activity.get();
    // The argument is already kept here, so an activity without a duration leaves the state as it
    // was, yet the loop still writes its time.
    if (!activity || activity->Duration <= Engine::Duration()) return;
    switch (activity->State) {
        case ActivityState::Completed:
            _latestStateProperty.Set(ActivityTimerState::ReadyToComplete);
            break;
        case ActivityState::Active:
            _latestStateProperty.Set(ActivityTimerState::InProgress);
            break;
        default:
            throw Engine::InvalidOperationException("can't handle activity state");
    }
    OnIntervalLoop();
}

void ActivityTimerBehaviour::OnIntervalLoop() {
    if (!_lastRenderArgs || !_lastRenderArgs->Activity) return;
    const Engine::Duration left = _timeService->TimeLeft(*_lastRenderArgs->Activity);
    // Zero still counts as running: the content is hidden only once the time left is negative.
    const bool isRunning = left >= Engine::Duration();
    _content->SetActive(isRunning);
    _timerText->SetText(isRunning ? _timeService->DefaultFormat(left) : "Ready");
}

Engine::Task<> ActivityTimerBehaviour::OnButtonClick() {
    // Started, not awaited, so listeners get the result without waiting for the base class to
    // finish.
    Start(ContextButtonBehaviour::OnButtonClick());
    ActivityTimerResult result;
    if (_lastRenderArgs && _lastRenderArgs->Activity) result.ActivityId = _lastRenderArgs->Activity->Id;
    _onClickSubject.Emit(result);
    return {};
}

}
