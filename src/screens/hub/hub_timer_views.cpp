/*
 * Shows in the hub what the crew is busy with: a countdown with progress, a red alert and rising
 * titles, besides a ticking clock hand. The timer and title views look up the busy activity anew
 * whenever the activity service reports a change or the focus returns, and run an interval while
 * there is one. Renders may overlap while they wait, so each takes a number and gives up if a
 * later one has begun.
 */
#include "screens/hub/hub_timer_views.h"

#include <algorithm>
#include <cmath>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/utils/rich_colors.h"
#include "model/activity.h"
#include "services/progress/activity_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HubTimerView)
BEHAVIOUR(HubTimerAlertView)
BEHAVIOUR(HubTitleView)
BEHAVIOUR(TimerView)

using namespace Models;
using Engine::Tween;
using Utils::RichColors::BlueTimer;
using Utils::RichColors::RedTimer;

namespace {

// Null: the crew is free, or busy with a box, which has a place of its own.
Engine::Task<Shared<IActivity>> FindBusyAsync(Services::IActivityService& service) {
    // The first match in the order of the list wins if several are active.
    const List<IActivity> activities = co_await service.ListAsync(ActivityPriorityType::All);
    const auto found = std::ranges::find_if(activities, [](const Shared<IActivity>& activity) {
        return activity->State == ActivityState::Active && activity->Type != ActivityType::OpenBox;
    });
    co_return found == activities.end() ? nullptr : *found;
}

}

void HubTimerView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    for (auto* changes : {&_activityService->BeginListener(), &_activityService->AccelerateListener(),
                          &_activityService->CompleteListener(), &_activityService->RemoveListener()})
        changes->Subscribe(*this, [this] { Render(); });
    Render();
}

void HubTimerView::OnFocus(bool hasFocus) {
    if (hasFocus) Render();
}

Engine::Task<> HubTimerView::RenderAsync() {
    // If render 2 starts while render 1 is waiting, render 1 finds the count at 2 and stops, so an
    // old answer cannot overwrite a newer one.
    const int render = ++_rendersCount;
    const Shared<IActivity> activity = co_await FindBusyAsync(*_activityService);
    if (render != _rendersCount || !IsAlive()) co_return;
    _interval.Clear();
    // Takes back the red that the alert view may have given these images.
    for (Engine::Image* image : _rootImages)
        image->SetColor(BlueTimer);
    // An activity with no duration has nothing to count down and is treated like a free crew.
    const bool isBusy = activity && activity->Duration > Engine::Duration();
    SetActive(isBusy);
    if (isBusy) _interval = Engine::Every(DefaultInterval, [this] { Start(OnIntervalLoop()); }, true).Until(*this);
}

void HubTimerView::SetActive(bool isActive) {
    // Repeated renders in the same state must not restart the clip. As the state begins as false,
    // a first call with false leaves the root as the scene has it.
    if (std::exchange(_isShown, isActive) == isActive) return;
    // A hide that is still pending would otherwise switch off the root in the middle of the new
    // showing.
    _hiding.Clear();
    _director->Stop();
    if (isActive) {
        _root->SetActive(true);
        _director->Play(_showPlayable);
        return;
    }
    _director->Play(_hidePlayable);
    // Switching off the root at once would cut the hide clip short, so it waits for the director's
    // duration.
    _hiding = Engine::After(_director->Duration(), [this] { _root->SetActive(false); }).Until(*this);
}

Engine::Task<> HubTimerView::OnIntervalLoop() {
    const Shared<IActivity> activity = co_await FindBusyAsync(*_activityService);
    // The activity can end between two ticks. The new render then hides the view or picks up
    // another activity.
    if (!activity || activity->Duration <= Engine::Duration()) {
        _interval.Clear();
        co_return Render();
    }
    const Engine::Duration left = _timeService->TimeLeft(*activity);
    if (left < Engine::Duration()) co_return;  // its end is about to be told
    // The start duration is preferred as the whole, with the current duration in its place if it
    // is not set. With a start duration of 200 seconds and 50 left, the ratio is 0.75 and the text
    // says 75%.
    const Engine::Duration total =
        activity->StartDuration > Engine::Duration() ? activity->StartDuration : activity->Duration;
    const auto ratio = float((total - left).TotalSeconds() / total.TotalSeconds());
    _timerText->SetText(_timeService->DefaultFormat(left));
    // Rounded down, so 99.9 still reads 99% and the full hundred is kept for the end.
    _progressText->SetText(Engine::Format("{0}%", std::min(int(std::floor(ratio * 100.0f)), 100)));
    _progressSlider->SetValue(ratio);
}

// Neither felt nor heard.
Engine::Task<> HubTimerView::OnButtonClick() {
    const Shared<IActivity> activity = co_await FindBusyAsync(*_activityService);
    // A free crew is reported too, with an empty id, so the listener has to handle that case.
    _onActivityButtonSubject.Emit({activity ? std::optional(activity->Id) : std::nullopt});
}

Engine::Task<> HubTimerAlertView::RenderAsync() {
    // A second alert prolongs the first. If they come at 0 and 2 seconds, the first wakes at 3,
    // sees a newer number and leaves the hiding to the second at 5.
    const int render = ++_rendersCount;
    Show();
    co_await Engine::Delay(Duration);
    if (render == _rendersCount && IsAlive()) Hide();
}

void HubTimerAlertView::Show() {
    for (Engine::Image* image : _rootImages)
        image->SetColor(RedTimer);
    _hintRect->SetActive(true);
    Tween::ShakePosition(_root, {.Strength = {40.0f, 0.0f, 0.0f}, .Vibrations = 15.0f, .Randomness = 0.0f}, 0.75f);
    // The hint waits 0.25 seconds and pops up while the root is still shaking, which takes 0.75.
    Tween::Scale(_hintRect, 1.0f, 0.25f).From(0.0f).Delay(0.25f).Ease(Engine::Ease::OutBack);
}

void HubTimerAlertView::Hide() {
    for (Engine::Image* image : _rootImages)
        Tween::Color(image, BlueTimer, 1.0f);
    // The hint is switched off only after it has shrunk, or the tween would not be seen.
    Tween::Scale(_hintRect, 0.0f, 0.15f).Ease(Engine::Ease::InBack).OnComplete(*this, [this] {
        _hintRect->SetActive(false);
    });
}

void HubTitleView::OnInjectComplete() {
    // Acceleration is left out here, since the title depends on the kind of activity and not on
    // its time.
    for (auto* changes : {&_activityService->BeginListener(), &_activityService->CompleteListener(),
                          &_activityService->RemoveListener()})
        changes->Subscribe(*this, [this] { Render(); });
    Render();
}

void HubTitleView::OnFocus(bool hasFocus) {
    if (hasFocus) Render();
}

Engine::Task<> HubTitleView::RenderAsync() {
    const int render = ++_rendersCount;
    const Shared<IActivity> activity = co_await FindBusyAsync(*_activityService);
    if (render != _rendersCount || !IsAlive()) co_return;
    // Comes before the check for null, so the titles also stop when the crew has become free.
    _interval.Clear();
    if (!activity) co_return;
    // Looked up once for each render and copied into the interval, so a tick needs no service.
    const std::string title = Services::LnExtensions::ActivityTitle(Context().Localization(), activity->Type);
    _interval = Engine::Every(DefaultInterval, [this, title] { OnIntervalLoop(title); }).Until(*this);
}

// Each tick makes a copy of the template that lives for 1.5 seconds. At one tick every half
// second, about three of them are in the air together.
void HubTitleView::OnIntervalLoop(const std::string& title) {
    const Engine::Ref<Engine::Text> text = _title.Copy(&Object());
    text->SetText(title);
    // The old side decides and is flipped in the same step: the first title starts at -80, the
    // next at 80.
    text->Object().SetAnchoredPosition({std::exchange(_side, !_side) ? PosOffsetX : -PosOffsetX, PosOriginY});
    Tween::Scale(text, 1.0f, ScaleDuration).From(0.0f);
    Tween::MoveAnchored(text, Engine::Axis::Y, PosTargetY, MoveDuration).Ease(Engine::Ease::Linear);
    // The fade ends at 0.5 + 1.0 = 1.5 seconds, just when the rise does, so the copy can be
    // destroyed here without cutting off the movement.
    Tween::Fade(text, 0.0f, FadeDuration).Delay(FadeDelay).OnComplete([spent = &text->Object()] { spent->Destroy(); });
}

void TimerView::OnStart() {
    // One round takes 0.4 seconds of turning and 0.6 of rest. The turn is relative and the rounds
    // add up, so the hand goes on from where it stands and is back at the top after four seconds.
    _timerSequence = Engine::Sequence(*this)
                         .Append(Tween::Turn(_arrowRoot, {0.0f, 0.0f, Angle}, Duration).Relative().Ease(_ease))
                         .Interval(Delay)
                         .Endless(Engine::LoopMode::Add);
}

}
