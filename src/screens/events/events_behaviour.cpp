/*
 * Runs the events page: it builds cards for active and locked events, sorts them into sections and
 * answers their taps. Builds queue up in BuildAsync, because each one throws away the cards of the
 * last and would otherwise mix with another across its awaits. Expired cards, ended waits and
 * events that turn out to be over all lead to Refresh, which renders the page anew. Opening a new
 * event and paying for a retry are handled here, while race and info taps are passed on through
 * subjects.
 */
#include "screens/events/events_behaviour.h"

#include <algorithm>

#include "common/collectables_service.h"
#include "common/tabs_service.h"
#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/analytics_service.h"
#include "framework/localization_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/analytics_events.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/buying/buy_product.h"
#include "screens/events/event_new_overlay.h"
#include "services/events/events_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventsBehaviour)

using namespace Models;
using Engine::InputGuard;
using Engine::Task;

namespace {
// One tap too many on the button that was there would lead into the race.
constexpr double PaidSeconds = 0.5;
// What a new event pays flies in before the event covers it.
constexpr double CoinsSeconds = 0.9;
}

EventsBehaviour::EventsBehaviour() = default;
EventsBehaviour::~EventsBehaviour() = default;

void EventsBehaviour::SetActive(TabOptions args) {
    LayoutBehaviour::SetActive(args);
    if (!TrySetActive(args)) return;
    Engine::Start(_tabsService->ShowAsync());
    // The page and the id are parameters and not captures: the coroutine keeps its parameters,
    // while the lambda is gone after this statement.
    Engine::Start([](EventsBehaviour& self, std::string eventId) -> Task<> {
        co_await self.RenderAsync();
        // The page may have been destroyed while it was rendering. Scrolling waits for the render,
        // since the cards do not exist before.
        if (self.IsAlive()) self.ScrollTo(eventId);
    }(*this, args.EventId));
}

// Whoever is sent here because of an event, or of a new one, may not see it at the top.
void EventsBehaviour::ScrollTo(std::string_view eventId) {
    const auto middleOf = [](const EventItemView& view) { return view.Object().WorldRect().Center().Y; };
    const EventItemView* card = FindView(eventId);
    const EventItemView* news = nullptr;  // the highest
    for (const EventItemView* view : _eventViews)
        if (!view->Socket()->Viewed && (!news || middleOf(*view) > middleOf(*news))) news = view;
    // The requested event wins over a new one. With neither, the page stays where it is.
    if (card || news) _scroll->Center((card ? card : news)->Object());
}

// Runs builds strictly one after another. If A is running when B and C are asked for, B waits for
// A's completion and C for B's, as each call leaves its own as the last.
Task<> EventsBehaviour::BuildAsync(std::function<Task<>()> build) {
    // Must be read before the member is replaced, or the build would wait for itself.
    const Task<> before = _lastBuild;
    const Engine::Completion<> done;
    _lastBuild = done.Task();
    // Reports completion however this coroutine ends, also when the build throws or the page is
    // gone. Otherwise the builds behind it would wait forever.
    const Engine::ScopeGuard next([done] { done.Succeed(); });
    co_await before.Settled();
    if (IsAlive()) co_await build();
}

Task<> EventsBehaviour::RenderAsync() {
    return BuildAsync([this]() -> Task<> {
        co_await _eventsService->RefreshEventsAsync();
        co_await Engine::WaitFrame();
        // The sections can only tell whether they are empty once the cards are in them.
        co_await CreateViewsAsync();
        bool hasAny = false;
        for (EventsSectionView* section : _sectionViews) {
            // Each section is rendered, even after one with cards has been found.
            section->Render();
            hasAny = hasAny || !section->IsEmpty();
        }
        _eventLayout->SetActive(hasAny);
        _noEventLayout->SetActive(!hasAny);
        co_await _tabsService->RefreshEventBadgeAsync(true);
        _onRenderSubject.Emit({});
    });
}

// Builds the cards alone, without refreshing the events, rendering the sections or signalling a
// render. It still takes its place in the queue.
Task<> EventsBehaviour::GenerateEventsViews() {
    return BuildAsync([this] { return CreateViewsAsync(); });
}

void EventsBehaviour::Refresh() {
    Engine::Start([](EventsBehaviour& self) -> Task<> {
        // Several cards may run out at the same moment. While one refresh holds the turn, further
        // calls do nothing.
        const auto turn = self._refreshing.Take();
        if (turn) co_await self.RenderAsync();  // a card whose time is up says so until it is gone
    }(*this));
}

void EventsBehaviour::Dispose() {
    for (EventsSectionView* section : _sectionViews)
        section->Dispose();
    // The pointers lead to cards of the sections just disposed of, so they must go as well.
    _eventViews.clear();
}

Task<> EventsBehaviour::CreateViewsAsync() {
    Dispose();
    // Active events come before locked ones, and the hint about the first event needs both
    // results.
    for (const SocketPtr& socket : co_await _eventsService->ListActiveAsync(true))
        co_await CreateView(socket);
    const List<EventLock> locks = co_await _eventsService->ListLockedAsync();
    for (const Shared<EventLock>& lock : locks)
        co_await CreateLockView(lock);
    RenderFirstEvent(locks);
}

// The page opens a little before there is something to race in.
void EventsBehaviour::RenderFirstEvent(const List<EventLock>& locks) {
    // True only when there is no card and the first lock waits for cups and not for a date. The
    // test for an empty list has to precede the use of its front.
    const bool isEarly = _eventViews.empty() && !locks.empty() && !locks.front()->ReoccursAt;
    _firstEventLayout->SetActive(isEarly);
    if (!isEarly) return;
    const int cups = PlayerOf(Context().User())->Collectables.Safe(CollectableType::Cups);
    // Tells how many cups are still needed: an event at 300 cups and a player with 120 give 180.
    _firstEventText->SetText(
        Engine::Format(Context().Localization().GetString("event_lock_notice"), locks.front()->Event->Cups - cups));
}

Task<> EventsBehaviour::CreateView(SocketPtr socket) {
    const Shared<Event> event = co_await _eventsService->FindAsync(socket);
    // A socket whose event is not found simply gets no card.
    if (!event) co_return;
    EventItemView& card = SectionOf(*event).AddCard(_eventTemplate);
    co_await card.RenderAsync(socket);
    card.ClickDataListener().Subscribe(*this, [this](const auto& context) { _onClickSubject.Emit(context); });
    card.ClickInfoListener().Subscribe(*this, [this](const auto& context) { _onClickInfoSubject.Emit(context); });
    card.ExpireListener().Subscribe(*this, &EventsBehaviour::Refresh);
    card.ClickNewListener().Subscribe(*this, &EventsBehaviour::OnClickNewEvent);
    card.RetryClickListener().Subscribe(*this, &EventsBehaviour::OnClickRetry);
    // Added only after its render, because FindView and ScrollTo read the card's socket without a
    // null check.
    _eventViews.push_back(&card);
}

// It comes back by itself, or the player grows into it.
Task<> EventsBehaviour::CreateLockView(Shared<EventLock> lock) {
    EventItemLockView& card = SectionOf(*lock->Event).AddLock(_lockTemplate);
    if (lock->ReoccursAt)
        co_await card.RenderAsync(lock->Event, *lock->ReoccursAt);
    else
        co_await card.RenderAsync(lock->Event, lock->Event->Cups);
    card.EndTimeListener().Subscribe(*this, &EventsBehaviour::Refresh);
}

EventsSectionView& EventsBehaviour::SectionOf(const Event& event) const {
    const EventSortType type = EventExtensions::AsSortType(event);
    for (EventsSectionView* section : _sectionViews)
        if (section->Type() == type) return *section;
    // Each sort type in use needs a section on the page; a missing one stops the build with this
    // error.
    throw Engine::InvalidOperationException("The events page has no section for " + Engine::EnumText(type) + ".");
}

// Returns null when the event has no card, and callers have to check for that.
EventItemView* EventsBehaviour::FindView(std::string_view eventId) const {
    const auto view =
        std::ranges::find(_eventViews, eventId, [](const EventItemView* one) { return one->Socket()->Id; });
    return view == _eventViews.end() ? nullptr : *view;
}

Task<> EventsBehaviour::OnClickNewEvent(SocketPtr socket) {
    const InputGuard guard;  // until the event has introduced itself
    // Gives back the socket after viewing and what the player was paid for it.
    const auto [viewed, paid] = co_await _eventsService->ViewEventAsync(socket);
    if (!viewed->Viewed) co_return Refresh();  // it is over
    std::vector<Task<>> shown;
    // Looked up after the await, since a rebuild may have replaced the cards in the meantime.
    if (EventItemView* card = FindView(socket->Id)) {
        // Gathered and awaited together below, so that unlocking, rendering and the coins overlap.
        shown.push_back(card->RenderUnlockAsync());
        shown.push_back(card->RenderAsync(viewed));
    }
    if (paid.Amount != 0) {
        shown.push_back(_collectablesService->AppendAsync({paid}));
        // Sets a minimum: with a payment, the overlay cannot open before 0.9 s have passed, even
        // if the coins land sooner.
        shown.push_back(Engine::Delay(CoinsSeconds));
    }
    Context().Analytics().Event(Services::MetaEventsUnlocked());
    Context().Analytics().Event(Services::ResourceReceived(paid, Services::ResourceSourceType::EventUnlock));
    co_await Engine::WhenAll(shown);
    // The player knows those that come back.
    const bool isFirst = viewed->SerialNumber <= 1;
    // A recurring event with serial number 2 or more is not introduced again, and neither is any
    // event before the tutorial is complete.
    if (isFirst && co_await _tutorialService->HasCompletedAsync()) co_await OpenNewEventAsync(viewed);
}

Task<> EventsBehaviour::OpenNewEventAsync(SocketPtr socket) {
    const auto news = co_await Context().Ui().OpenOverlayAsync<EventNewOverlay>(socket);
    news->ActionListener().Subscribe(*this, [this, socket, &news = *news]() -> Task<> {
        // The overlay is closed before the click is sent, so what the click opens does not meet
        // it.
        co_await news.CloseAsync();
        // As a tap on its card.
        _onClickSubject.Emit(Share(EventContext{socket, co_await _eventsService->FindStepAsync(socket, true)}));
    });
}

Task<> EventsBehaviour::OnClickRetry(SocketPtr socket) {
    // Held until the handler ends, so a second tap cannot start another payment meanwhile.
    const auto turn = _paying.Take();
    if (!turn) co_return;
    // Read before the retry, because a socket that has been paid for no longer has an entry value.
    // A missing value makes the price 0.
    const Collectable price{CollectableType::Hard, socket->EntryValue ? socket->EntryValue->Amount : 0};
    // Too few gems end it here, before the service is asked for anything.
    if (!co_await HasGemsAsync(Context(), price.Amount, GemsPrompt::Notice)) co_return;
    const InputGuard guard;
    const SocketPtr paid = co_await _eventsService->RetryEventAsync(socket);
    // An entry value that is still there means that the retry did not go through, so neither the
    // gem effect nor the analytics event may follow.
    if (paid->EntryValue) co_return Refresh();  // it is over, and nothing was taken
    if (EventItemView* card = FindView(socket->Id)) co_await card->RenderAsync(paid);
    // Keeps the input guard for at least half a second after the card has changed, even if the
    // gems are done sooner.
    co_await Engine::WhenAll({_collectablesService->SubtractAsync({price}), Engine::Delay(PaidSeconds)});
    Context().Analytics().Event(Services::ResourceSpent(price, Services::ResourceSinkType::EventDaily));
}

}
