/*
 * Settles what happens to an event after a race and on its screens, and keeps the tickets.
 * CompleteNextAsync checks the place: a passed race moves the socket on and grants the reward, a
 * lost one goes to FailStepAsync, which may set a price that RetryEventAsync later takes. Sockets
 * passed in may be stale, so the player's own copy is looked up through Latest or Running before
 * it is changed. Changes are gathered in a Properties builder and saved through the user service.
 * Tickets refill by the time since LastTicketsRefreshAt, which RefreshTicketsAsync and
 * SpendTicketAsync both maintain.
 */
#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/refill.h"
#include "model/values.h"
#include "services/boxes/boxes_service.h"
#include "services/events/default_events_service.h"
#include "services/events/reward_grant.h"
#include "services/progress/virtual_time_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Of a step that was passed before: it neither moves the event nor pays again.
Shared<EventResult> AsStored(const Shared<EventSocket>& socket) {
    return Share(EventResult{.Socket = socket, .Complete = socket->Completed});
}

}

// Screens may ask with a copy from before the last change: what is paid then must not be paid again. Null: the player
// doesn't have the event any more.
IEventsService::SocketPtr DefaultEventsService::Latest(const EventSocket& socket) const {
    const List<EventSocket> sockets = PlayerOf(_userService)->EventsSockets;
    return FindBy(sockets, &EventSocket::Id, socket.Id);
}

// Null also when its time is up and it only hasn't left yet.
IEventsService::SocketPtr DefaultEventsService::Running(const EventSocket& socket) const {
    const SocketPtr latest = Latest(socket);
    // Viewing and retrying go through this check and stop when the time is up. Finishing a race
    // uses Latest instead, so a race that was begun in time still counts.
    return latest && !IsTimeUp(*latest) ? latest : nullptr;
}

Engine::Ready<> DefaultEventsService::SaveSocketAsync(SocketPtr socket) {
    // The player is read at the moment of saving, so changes saved before this call are kept.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).EventsSocket(socket).Build());
}

Engine::Ready<Shared<EventResult>> DefaultEventsService::CompleteNextAsync(Shared<EventContext> context,
                                                                           Shared<RaceResult> raceResult,
                                                                           bool persist) {
    const Shared<Event> event = FindTemplate(context->Socket->TemplateId);
    if (!event)
        throw Engine::InvalidOperationException("The event " + context->Socket->TemplateId +
                                                " doesn't exist any more.");
    if (!ChainExtensions::IsPassed(*context->Chain, RaceResultExtensions::AsPlayerPlace(*raceResult)))
        co_return co_await FailStepAsync(context, event, persist);

    const Shared<Chain> step = context->Chain;
    EventResult result;
    // A wheel event pays nothing at this point, so its result has no reward and the box steps are
    // skipped.
    if (!EndsWithWheel(event->VisualType)) result.Reward = step->Reward;
    const bool isBox = result.Reward && result.Reward->Type == EventRewardType::Box;
    const std::string boxId = isBox ? result.Reward->BoxId.value_or("") : "";
    if (isBox) result.BoxResult = co_await _boxesService.ApplyAsync(co_await _boxesService.FindAsync(boxId));

    // The last race of one that is over still pays.
    const SocketPtr latest = Latest(*context->Socket);
    // A stored index of 3 for a step of 2 means that the step was passed before. With no stored
    // socket the work goes on with the caller's copy.
    if (latest && latest->CurrentIndex > step->Index) co_return AsStored(latest);
    int last = 0;
    for (const Shared<Chain>& one : ChainOf(*context->Socket))
        last = std::max(last, one->Index);
    result.Socket = EventSocketExtensions::IncrementIndex(latest ? *latest : *context->Socket);
    // With steps 0 to 2, moving on to 2 leaves a race to drive, and moving on to 3 ends the event.
    result.Complete = last < result.Socket->CurrentIndex;
    if (result.Complete) {
        result.Socket = EventSocketExtensions::Complete(*result.Socket);
        if (latest && persist) CompleteEvent(*result.Socket, MetaEventCompleteType::Completed);
    }
    const Shared<EventResult> shared = Share(std::move(result));
    _loggerService.Info("[Events]: Completing event... " + _serializeService.AsStringUnsafe(shared));
    // Without persist the caller gets the result, while the race index and the socket stay unsaved
    // and no grant is made.
    if (!persist) co_return shared;

    // Read after the awaits above, so that the update starts from the player as it is now.
    const Shared<Properties> player = PlayerOf(_userService);
    Properties::Builder changed(player);
    changed.RaceIndex(RaceIndexExtensions::IncrementEventIndexSafe(player->RaceIndex));
    // What a fortune wheel pays is won on its screen, which moves the event on with the spin. Until then the event
    // keeps the spin, also for whoever ends the game before.
    if (latest && EndsWithWheel(event->VisualType))
        changed.EventsSocket(
            EventSocket::Builder(latest).WonPlace(RaceResultExtensions::AsPlayerPlace(*raceResult)).Build());
    else if (latest)
        changed.EventsSocket(shared->Socket);
    if (isBox) changed.OwedBox(Share(OwedBox{boxId, BoxSourceType::Event}));
    // Made before Build, because it gets the same builder to add to: race index, socket, owed box
    // and reward go into one update. The report waits for that save.
    const RewardGrant grant(shared->Reward, *player, *ParamsOf(_paramsService), changed);
    co_await _userService.UpdateAsync(changed.Build());
    grant.Report(_analyticsService, ResourceSourceType::Event);
    co_return shared;
}

// The same race is driven again: for a price, or for free. A fortune wheel without a price is over.
Engine::Ready<Shared<EventResult>> DefaultEventsService::FailStepAsync(Shared<EventContext> context,
                                                                       Shared<Event> event, bool persist) {
    SocketPtr socket = Latest(*context->Socket);
    if (!socket) co_return Share(EventResult{.Socket = context->Socket});
    if (socket->CurrentIndex > context->Chain->Index) co_return AsStored(socket);
    const int price = event->RetryHardValue.value_or(0);
    if (persist && price != 0) {
        // The price is kept on the socket: a 20 stored here is what RetryEventAsync takes before
        // it clears EntryValue.
        socket = EventSocket::Builder(socket).EntryValue(Collectable{CollectableType::Hard, price}).Build();
        co_await SaveSocketAsync(socket);
        co_return Share(EventResult{.Socket = socket});
    }
    // An event that doesn't end with a wheel keeps its socket as it is, so the same step comes up
    // again.
    if (!EndsWithWheel(event->VisualType)) co_return Share(EventResult{.Socket = socket});
    socket = EventSocketExtensions::Complete(*socket);
    co_await SaveSocketAsync(socket);
    CompleteEvent(*socket, MetaEventCompleteType::Completed);
    co_return Share(EventResult{.Socket = socket, .Complete = true});
}

Engine::Ready<std::pair<IEventsService::SocketPtr, Collectable>> DefaultEventsService::ViewEventAsync(
    SocketPtr socket) {
    const Shared<Event> event = FindTemplate(socket->TemplateId);
    if (!event) throw Engine::InvalidOperationException("The event " + socket->TemplateId + " doesn't exist any more.");
    const SocketPtr running = Running(*socket);
    // Nothing is paid or changed for an event that is gone or out of time; the caller gets its own
    // socket back.
    if (!running) co_return std::pair(socket, Collectable{CollectableType::Soft, 0});
    const Shared<Properties> player = PlayerOf(_userService);
    const SocketPtr viewed = EventSocketExtensions::View(*running);
    // Viewed comes from the stored socket, not from the caller's copy, so a repeated view isn't
    // paid: with a value of 50 the first call pays 50 and the next one 0.
    const Collectable paid{CollectableType::Soft, running->Viewed ? 0 : event->ViewSoftValue.value_or(0)};

    Properties::Builder changed(player);
    changed.EventsSocket(viewed).Collectables(player->Collectables.Increase(CompositeCollectable{paid}));
    // AsSocketInstanceAsync reads this flag to make later wheels as already viewed.
    if (EndsWithWheel(event->VisualType)) changed.FortuneWheelViewed(true);
    co_await _userService.UpdateAsync(changed.Build());
    co_return std::pair(viewed, paid);
}

Engine::Ready<> DefaultEventsService::MarkRulesReadAsync(SocketPtr socket) {
    // Latest and not Running: the rules can be marked as read even when the time is up. For an
    // event that is gone nothing is saved.
    if (const SocketPtr latest = Latest(*socket))
        co_await SaveSocketAsync(EventSocket::Builder(latest).RulesRead(true).Build());
}

Engine::Ready<IEventsService::SocketPtr> DefaultEventsService::RetryEventAsync(SocketPtr socket) {
    const SocketPtr running = Running(*socket);
    if (!running) co_return socket;
    const Shared<Properties> player = PlayerOf(_userService);
    // No EntryValue means a price of 0, so the retry is free.
    const CompositeCollectable price{running->EntryValue.value_or(Collectable{CollectableType::Hard, 0})};
    // The returned socket still has its EntryValue, by which the caller can tell that nothing was
    // paid.
    if (!player->Collectables.Enough(price)) co_return running;
    const SocketPtr cleared = EventSocket::Builder(running).EntryValue({}).Build();
    // Taking the price and clearing it are one update, so a later retry doesn't find the same
    // price again.
    co_await _userService.UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Decrease(price)).EventsSocket(cleared).Build());
    co_return cleared;
}

Engine::Ready<Shared<Track>> DefaultEventsService::FindTrackAsync(Shared<Chain> step) {
    const List<Track>& tracks = ParamsOf(_paramsService)->Races->Tracks;
    const auto track = FindBy(tracks, &Track::TrackId, step->TrackId);
    if (!track) throw Engine::InvalidOperationException("can't find track " + step->TrackId);
    if (!TrackExtensions::DynamicSurfaces(*track)) co_return track;
    // Seeded with the step's id, so repeated calls give the same surfaces for the same race.
    Engine::Random generator(Engine::StableHash(step->Id));
    co_return co_await _tracksService.ApplyDynamicSurfacesAsync(track, &generator);
}

Shared<EventReward> DefaultEventsService::FindLastReward(const Event& event) {
    const Shared<EventsWrapper> events = ParamsOf(_paramsService)->Events;
    if (event.PoolId && !event.PoolId->empty()) {
        for (const Shared<Pool>& pool : events->Pools)
            if (pool->Id == *event.PoolId) return ChainExtensions::TryGetReward(pool->LastReward);
        throw Engine::InvalidOperationException("There is no pool '" + *event.PoolId + "' of races.");
    }
    if (!event.ChainId || event.ChainId->empty()) return nullptr;
    // Searched from the back in the order of the params: the last entry with this id counts,
    // whatever its Index.
    for (auto step = events->Chains.rbegin(); step != events->Chains.rend(); ++step)
        if ((*step)->Id == *event.ChainId) return (*step)->Reward;
    throw Engine::InvalidOperationException("There are no races '" + *event.ChainId + "'.");
}

Engine::Ready<Engine::Duration> DefaultEventsService::NextTicketAfterAsync() {
    co_return Refill::TimeLeft(_timeService.Current() - PlayerOf(_userService)->LastTicketsRefreshAt,
                               ParamsOf(_paramsService)->Values->Default->SingleTicketRefreshSeconds);
}

Engine::Ready<> DefaultEventsService::RefreshTicketsAsync() {
    const Shared<BaseValuesWrapper> values = ParamsOf(_paramsService)->Values->Default;
    const Shared<Properties> player = PlayerOf(_userService);
    // With a maximum of 5 and 3 in hand, 2 are missing, and that is the limit handed to DueCount.
    // A count above the maximum is left alone.
    const int missing = values->TicketsMaxCount - player->Collectables.Safe(CollectableType::Tickets);
    if (missing <= 0) {
        _loggerService.Verbose("[Events]: Refresh tickets. Nothing to refresh...");
        co_return;
    }
    const Engine::Duration elapsed = _timeService.Current() - player->LastTicketsRefreshAt;
    const int due = Refill::DueCount(elapsed, values->SingleTicketRefreshSeconds, missing);
    _loggerService.Verbose(
        Engine::Format("[Events]: Refresh tickets. Add {0}, time passed is {1} seconds. Last refresh was at {2}", due,
                       elapsed.TotalSeconds(), Engine::ToText(player->LastTicketsRefreshAt)));
    // LastTicketsRefreshAt stays untouched here, so the time already waited goes on counting
    // toward the next ticket.
    if (due == 0) co_return;
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Increase(CollectableType::Tickets, due))
                                          .LastTicketsRefreshAt(_timeService.Current())
                                          .Build());
    _analyticsService.Event(ResourceReceived(Collectable{CollectableType::Tickets, due}, ResourceSourceType::Timer));
}

Engine::Ready<> DefaultEventsService::SpendTicketAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    const int most = ParamsOf(_paramsService)->Values->Default->TicketsMaxCount;
    // The refill begins when the count leaves its top.
    const bool isFull = player->Collectables.Safe(CollectableType::Tickets) >= most;
    // With a maximum of 5, going from 5 to 4 starts the clock now, while going from 4 to 3 leaves
    // the wait that is under way as it is.
    co_await _userService.UpdateAsync(
        Properties::Builder(player)
            .Collectables(player->Collectables.Decrease(CollectableType::Tickets, 1))
            .LastTicketsRefreshAt(isFull ? _timeService.Current() : player->LastTicketsRefreshAt)
            .Build());
}

}
