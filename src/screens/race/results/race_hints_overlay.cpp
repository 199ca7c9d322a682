/*
 * Shows what may help with a race: a note on a low score for the pilot type, one event picked by
 * the type of hint, and store offers. RenderAsync fills the three parts in turn, hides those
 * without content and notes whether none was left. Choosing an event or buying closes the overlay;
 * the chosen event goes out on a stream, while a purchase is carried out here.
 */
#include "screens/race/results/race_hints_overlay.h"

#include <algorithm>
#include <tuple>

#include "model/hub.h"
#include "model/product.h"
#include "screens/buying/buy_product.h"
#include "services/events/events_service.h"
#include "services/progress/progress_service.h"
#include "services/store/offers_service.h"
#include "services/store/store_apply_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceHintsOverlay)

using namespace Models;
using Engine::Task;

Task<> RaceHintsOverlay::OnCloseClick() {
    _onDismissSubject.Emit();
    return CloseAsync();
}

Task<> RaceHintsOverlay::RenderAsync(Shared<RaceHintsContext> args) {
    const bool isPilotWeak = args->LowMetaScore && args->Type == RaceHintType::Pilot;
    _lowMetaScoreView->Object().SetActive(isPilotWeak);
    if (isPilotWeak) _lowMetaScoreView->Render(args->BaseMetaScore, args->RequiredMetaScore);
    const SocketPtr socket = co_await FindEventAsync(args->Type);
    _eventLayout->SetActive(socket != nullptr);
    if (socket) co_await RenderEvent(socket);
    const bool hasOffers = co_await RenderOffers();
    _offerLayout->SetActive(hasOffers);
    // Set last, so IsEmpty has a meaning only once RenderAsync has finished.
    _isEmpty = !socket && !isPilotWeak && !hasOffers;
}

Task<> RaceHintsOverlay::RenderEvent(SocketPtr socket) {
    const Engine::Ref<EventItemView> card = _eventTemplate.Copy(_eventParent.Get());
    co_await card->RenderAsync(socket);
    // The three clicks on the card end here: the choice is emitted, then the overlay closes. New
    // and retry clicks bring a bare socket, which chooseSocket wraps first.
    const auto choose = [this](const Shared<EventContext>& event) {
        _onEventClickSubject.Emit(event);
        return CloseAsync();
    };
    // What it is opened or paid for with is on the events' page.
    const auto chooseSocket = [choose](const SocketPtr& event) { return choose(Share(EventContext{event, nullptr})); };
    card->ClickDataListener().Subscribe(*card, choose);
    card->ClickNewListener().Subscribe(*card, chooseSocket);
    card->RetryClickListener().Subscribe(*card, chooseSocket);
}

Task<bool> RaceHintsOverlay::RenderOffers() {
    const auto views = co_await _offersService->RenderAsync(_offersParent.Get(), DisplayType::Hints);
    for (const auto& view : views)
        view->PurchaseListener().Subscribe(*this, &RaceHintsOverlay::ApplyPurchase);
    co_return !views.empty();
}

Task<> RaceHintsOverlay::ApplyPurchase(Shared<Product> product) {
    co_await CloseAsync();
    co_await BuyAsync(Context(), *_applyService, product);
}

// Dice for the pilot, the best event that pays a car for the garage, the easiest one for a box.
Task<RaceHintsOverlay::SocketPtr> RaceHintsOverlay::FindEventAsync(RaceHintType type) const {
    // Gathers one candidate per kind in a single pass and picks by type at the end. Of the board
    // and daily events the first one found stays.
    SocketPtr dice;
    SocketPtr daily;
    SocketPtr car;
    SocketPtr box;
    std::tuple<GradeType, bool> bestCar;
    int lowestScore = 0;
    // While the Events tab is locked no event is suggested, whatever the type.
    if (!co_await _progressService->HasUnlockedTab(TabType::Events)) co_return nullptr;
    for (const SocketPtr& socket : co_await _eventsService->ListActiveAsync(false)) {
        const Shared<Event> event = co_await _eventsService->FindAsync(socket);
        if (!event) continue;
        if (IsBoard(event->VisualType) && !dice) dice = socket;
        if (IsDaily(event->VisualType)) {
            if (!daily) daily = socket;
            // Daily events don't compete for the car or the box; they are the fallback for the
            // box.
            continue;
        }
        const Shared<EventReward> reward = _eventsService->FindLastReward(*event);
        const bool hasCar = reward && !reward->CarId.value_or("").empty();
        if (!hasCar && (!reward || reward->BoxId.value_or("").empty())) continue;
        // Tuples compare the grade first and the car only on equal grades; on a full tie the
        // earlier event stays.
        const std::tuple worth(EventExtensions::AsGradeType(*event), hasCar);
        if (!car || worth > bestCar) std::tie(car, bestCar) = std::tuple(socket, worth);
        const List<Chain> steps = co_await _eventsService->FindChainAsync(socket);
        // The score of the first step decides, and a tie keeps the earlier event: of 300, 250 and
        // 250 the second is kept.
        if (steps.empty() || (box && steps.front()->BaseMetaScore >= lowestScore)) continue;
        box = socket;
        lowestScore = steps.front()->BaseMetaScore;
    }
    switch (type) {
        case RaceHintType::Pilot:
            co_return dice;
        case RaceHintType::Car:
            co_return car;
        case RaceHintType::Box:
            co_return box ? box : daily;
    }
    throw Engine::ArgumentOutOfRangeException("type", Engine::EnumText(type));
}

}
