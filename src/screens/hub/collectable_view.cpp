/*
 * Draws the counters of the currency bar and keeps each number in step with what flies in.
 * UpdateValue stores the amount at once, while a recount holds part of it back in _uncounted, so
 * the text shows _value minus _uncounted until the count is done. The soft, hard and tickets
 * counters also follow user updates to open their way to the shop. The tickets counter adds a
 * timer that shows the wait and refreshes the tickets while they are below the maximum.
 */
#include "screens/hub/collectable_view.h"

#include "engine/core/format.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "framework/utils/async_extensions.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/events/events_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(SoftCollectableView)
BEHAVIOUR(HardCollectableView)
BEHAVIOUR(TicketsCollectableView)
BEHAVIOUR(DumbbellCollectableView)
BEHAVIOUR(KeysCollectableView)

using namespace Models;

void CollectableView::OnInjectComplete() {
    _button->ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit(Type()); });
    _finalValueText->Object().SetActive(false);
}

// The reference is captured, so progress has to outlive the subscription; the callers pass their
// injected service.
void CollectableView::FollowShop(Services::IProgressService& progress) {
    Context().User().UpdateListener().Subscribe(*this, [this, &progress] { return RenderTutorial(progress); });
}

Engine::Task<> CollectableView::RenderTutorial(Services::IProgressService& progress) {
    const bool hasShop = co_await progress.HasUnlockedTab(TabType::Shop);
    _addLayout->SetActive(hasShop);
    _button->SetInteractable(hasShop);
}

// A change during a count keeps the gap: with 130 owned and 30 uncounted the text shows 100, and
// UpdateValue(110) makes it 80, from where the count still ends on 110.
void CollectableView::UpdateValue(int value) {
    _value = value;
    UpdateValueText(ShownValue());
}

void CollectableView::Recount(int appendValue, float totalTimeSec, float delaySec) {
    Start(RecountAsync(appendValue, totalTimeSec, delaySec));
}

Engine::Task<> CollectableView::RecountAsync(int appendValue, float totalTimeSec, float delaySec) {
    // Each count keeps its own remainder and adds only the change of it to _uncounted: counts of
    // 30 and 20 hold back 50 together, and the first to end takes off just its own 30. It is
    // shared so that copies of show work on one number.
    const auto left = std::make_shared<int>(0);  // of this count
    const auto show = [this, left](int uncounted) {
        _uncounted += uncounted - std::exchange(*left, uncounted);
        UpdateValueText(ShownValue());
    };
    show(appendValue);
    co_await Engine::Delay(delaySec);
    // The counter may be gone after the wait, and show touches its members.
    if (!IsAlive()) co_return;
    co_await Utils::AsyncExtensions::RecountFrameBased(*this, appendValue, 0, show, totalTimeSec);
    // Whatever the last frame has shown, the rest of this count is released here, or it would stay
    // held back for good.
    if (IsAlive()) show(0);
}

void CollectableView::DoPulseAnim() {
    Engine::SceneObject& target = *_appendTarget;
    Engine::Sequence(target)
        .Append(Engine::Tween::Scale(target, 1.0f + PulseAnimOffset, PulseAnimDuration / 2))
        .Append(Engine::Tween::Scale(target, 1.0f, PulseAnimDuration / 2));
}

void CollectableView::DoFinalValueTextAnim(int value) {
    Engine::SceneObject& text = _finalValueText->Object();
    // Taken on the first run only: a run that begins while the text is still moving would
    // otherwise keep a shifted place as its start.
    if (!_finalValueTextStartPos) _finalValueTextStartPos = text.AnchoredPosition();
    _finalValueText->SetText(Engine::Format("+{0}", value));
    _finalValueText->SetAlpha(1.0f);
    text.SetActive(true);
    Engine::Sequence(*_finalValueText)
        .Append(Engine::Tween::MoveAnchored(text, Engine::Axis::Y,
                                            text.AnchoredPosition().Y + FinalValueTextAnimOffsetY,
                                            FinalValueTextAnimMoveDuration))
        .Append(Engine::Tween::Fade(_finalValueText, 0.0f, FinalValueTextAnimFadeDuration))
        .OnComplete(*this, [this, &text] {
            text.SetAnchoredPosition(*_finalValueTextStartPos);
            text.SetActive(false);
        });
}

void SoftCollectableView::OnInjectComplete() {
    CollectableView::OnInjectComplete();
    FollowShop(*_progressService);
}

void HardCollectableView::OnInjectComplete() {
    CollectableView::OnInjectComplete();
    FollowShop(*_progressService);
}

void TicketsCollectableView::OnInjectComplete() {
    CollectableView::OnInjectComplete();
    _maxTickets = ParamsOf(Context().Params())->Values->Default->TicketsMaxCount;
    _timerString = Context().Localization().GetString("next_ticket_timer");
    // _maxTickets has to be set by now, as the override writes it after the slash: 3 tickets of 5
    // read "3/5".
    UpdateValueText(Value());
    Engine::Every(DefaultInterval, [this] { Start(OnIntervalLoop()); }, true).Until(*this);
    Context().User().UpdateListener().Subscribe(*this, [this] { return SetAvailable(); });
    FollowShop(*_progressService);
}

void TicketsCollectableView::UpdateValueText(int value) {
    _valueText->SetText(Engine::Format("{0}/{1}", value, _maxTickets));
}

Engine::Task<> TicketsCollectableView::OnIntervalLoop() {
    co_await ShowNextAsync();
    if (Value() >= _maxTickets) co_return;
    co_await _eventsService->RefreshTicketsAsync();
    co_await ShowNextAsync();  // the one that was due has come
}

Engine::Task<> TicketsCollectableView::ShowNextAsync() {
    _timerLayout->SetActive(Value() < _maxTickets);
    const Engine::Duration next = co_await _eventsService->NextTicketAfterAsync();
    _timerText->SetText(Engine::Format(_timerString, _timeService->DefaultFormat(next)));
}

Engine::Task<> TicketsCollectableView::SetAvailable() {
    // The tab isn't asked for while events are locked. The answer is kept apart from _isWanted, so
    // the two can change in any order and the counter is seen only when both hold.
    _isAvailable =
        PlayerOf(Context().User())->EventsUnlocked && co_await _progressService->HasUnlockedTab(TabType::Events);
    Object().SetActive(_isWanted && _isAvailable);
}

void TicketsCollectableView::SetWanted(bool isWanted) {
    _isWanted = isWanted;
    Object().SetActive(_isWanted && _isAvailable);
}

}
