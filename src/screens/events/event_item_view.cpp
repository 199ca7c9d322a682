/*
 * Drives one event card, which shows either a cover or its data, depending on whether the socket
 * has been viewed. RenderAsync stores the socket and picks the face, and a tap is later judged by
 * that stored socket. Signals from the data view are passed on unchanged, so the page need only
 * listen to the card.
 */
#include "screens/events/event_item_view.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "model/find_by.h"
#include "services/events/events_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventItemNewView)
BEHAVIOUR(EventItemView)

using namespace Models;
using Engine::Ease;
using Engine::Task;
using Engine::Tween;

EventItemView::EventItemView() = default;
EventItemView::~EventItemView() = default;

void EventItemView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ClickListener().Subscribe(*this, &EventItemView::OnClickHandler);
    _dataView->ClickInfoListener().Subscribe(*this, [this](const auto& event) { _onClickInfoSubject.Emit(event); });
    _dataView->ExpireListener().Subscribe(*this, [this](const auto& socket) { _onExpireSubject.Emit(socket); });
    _dataView->RetryClickListener().Subscribe(*this, [this](const auto& socket) { _onRetryClickSubject.Emit(socket); });
}

Task<> EventItemView::RenderAsync(Shared<EventSocket> socket) {
    const Shared<Event> event = co_await _eventsService->FindAsync(socket);
    _socket = socket;
    // With no event found, the type keeps its former value and both faces are hidden below.
    if (event) _type = event->VisualType;
    _newView->Object().SetActive(event && !socket->Viewed);
    _dataView->Object().SetActive(event && socket->Viewed);
    if (event && socket->Viewed) co_await _dataView->RenderAsync(socket);
}

Task<> EventItemView::OnClickHandler() {
    // A copy, because a render during the await below may replace the member.
    const Shared<EventSocket> socket = _socket;
    // A completed event ignores taps, and so does one with an entry price. An amount of 5 blocks
    // the tap, while a missing value or 0 lets it through.
    if (!socket || socket->Completed || (socket->EntryValue && socket->EntryValue->Amount != 0)) co_return;
    if (!socket->Viewed) {
        _onClickNewSubject.Emit(socket);
        co_return;
    }
    const List<Chain> steps = co_await _eventsService->FindChainAsync(socket);
    // The tap leads to the step that the data view shows, found by its index.
    const auto step = FindBy(steps, &Chain::Index, _dataView->CurrentChainIndex());
    _onClickDataSubject.Emit(Share(EventContext{socket, step}));
}

Task<> EventItemView::RenderUnlockAsync() {
    const Engine::InputGuard guard;
    // Starting values are set before both faces are switched on, so neither appears in a leftover
    // state.
    _dataView->Object().SetLocalScale({0.5f, 0.5f, 0.5f});
    _newView->Object().SetLocalScale({1.0f, 1.0f, 1.0f});
    _newView->Group().SetAlpha(1.0f);
    _dataView->Object().SetActive(true);
    _newView->Object().SetActive(true);
    // The cover grows from 0 to 0.15 s, while its fade and the data view's growth run from 0.05 to
    // 0.20 s. The whole effect takes about 0.2 s.
    co_await Engine::WhenAll(
        {Tween::Scale(_newView, NewViewScale, EffectDuration).Ease(Ease::InBack).Finished(),
         Tween::Fade(_newView->Group(), 0.0f, EffectDuration).Ease(Ease::InBack).Delay(EffectDelay).Finished(),
         Tween::Scale(_dataView, 1.0f, EffectDuration).Ease(Ease::OutBack).Delay(EffectDelay).Finished()});
    _newView->Object().SetActive(false);
}

}
