/*
 * Fills the card of a locked event: the title, then either the cups layout or the countdown
 * layout. The countdown runs on a repeating subscription that compares the target time with the
 * virtual time service, and ends with one signal to the listener.
 */
#include "screens/events/event_item_lock_view.h"

#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventItemLockView)

using namespace Models;
using Engine::Task;

EventItemLockView::EventItemLockView() = default;
EventItemLockView::~EventItemLockView() = default;

void EventItemLockView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
}

Task<> EventItemLockView::RenderAsync(Shared<Event> event) {
    _titleText->SetText(Context().Localization().GetString(EventExtensions::TitleKey(*event)));
    return {};
}

Task<> EventItemLockView::RenderAsync(Shared<Event> event, int cups) {
    co_await RenderAsync(event);
    _cupsLayout->SetActive(true);
    _timerLayout->SetActive(false);
    _cupsText->SetText(std::to_string(cups));
}

Task<> EventItemLockView::RenderAsync(Shared<Event> event, Engine::DateTime nextAt) {
    co_await RenderAsync(event);
    _cupsLayout->SetActive(false);
    _timerLayout->SetActive(true);
    // The slot is filled before the first direct call, because that call may already clear it. The
    // direct call shows the time at once instead of after half a second.
    _interval = Engine::Every(LoopInterval, [this, nextAt] { OnIntervalLoop(nextAt); });
    OnIntervalLoop(nextAt);
}

void EventItemLockView::OnIntervalLoop(Engine::DateTime nextAt) {
    const Engine::Duration left = nextAt - _timeService->Current();
    _timerText->SetText(_timeService->DefaultFormat(left));
    // Zero still counts as waiting. With 0.3 s left at one tick, the next finds about -0.2 s and
    // goes on to the signal.
    if (left >= Engine::Duration()) return;
    _interval.Clear();
    _onEndTimeSubject.Emit();
}

}
