/*
 * Decides which events a player has running, which are over and which are shown as locked.
 * TriggerEvents does the sorting for both: it parts the sockets in the player's record into over
 * and active, adjusts the indices of past events, checks the templates from the params against
 * that state and thins out their groups. RefreshEventsAsync then builds sockets for the chosen
 * templates and saves the change, while ListLockedAsync runs the same steps with the highest
 * possible cups and saves nothing.
 */
#include "services/events/default_events_service.h"

#include <algorithm>
#include <map>

#include "engine/core/random.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/analytics_events.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "platform/device_preferences.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// The member pointer serves as projection and is applied through the shared pointer, so one helper
// compares by Id or by TemplateId.
bool HasAny(const List<EventSocket>& sockets, std::string EventSocket::* member, const std::string& value) {
    return std::ranges::find(sockets, value, member) != sockets.end();
}

}

DefaultEventsService::DefaultEventsService(Lumo::IParamsService& paramsService, Lumo::IUserService& userService,
                                           Lumo::ILoggerService& loggerService,
                                           Lumo::ISerializeService& serializeService, IVirtualTimeService& timeService,
                                           IBoxesService& boxesService, IProgressService& progressService,
                                           IPilotService& pilotService, ITracksService& tracksService,
                                           ICarService& carService, Lumo::IAnalyticsService& analyticsService)
    : _paramsService(paramsService),
      _userService(userService),
      _loggerService(loggerService),
      _serializeService(serializeService),
      _timeService(timeService),
      _boxesService(boxesService),
      _progressService(progressService),
      _pilotService(pilotService),
      _tracksService(tracksService),
      _carService(carService),
      _analyticsService(analyticsService) {}

// Searched in the params at each call. FindAsync passes a null on and the others check for it, as
// a saved socket may name a template that the params no longer have.
Shared<Event> DefaultEventsService::FindTemplate(std::string_view templateId) const {
    return FindBy(ParamsOf(_paramsService)->Events->Events, &Event::TemplateId, templateId);
}

Engine::Ready<Shared<Event>> DefaultEventsService::FindAsync(SocketPtr socket) {
    co_return FindTemplate(socket->TemplateId);
}

// Works on a copy of the list, so moving the daily ones to the front doesn't touch the player's
// record. The partition is stable and keeps the saved order within both parts.
Engine::Ready<List<EventSocket>> DefaultEventsService::ListActiveAsync(bool includeComplete) {
    List<EventSocket> sockets = PlayerOf(_userService)->EventsSockets;
    std::ranges::stable_partition(sockets, IsDaily, &EventSocket::VisualType);
    if (!includeComplete) std::erase_if(sockets, [](const SocketPtr& socket) { return socket->Completed; });
    co_return sockets;
}

Engine::Ready<bool> DefaultEventsService::HasDiceEventActive() {
    const List<EventSocket> sockets = PlayerOf(_userService)->EventsSockets;
    co_return std::ranges::any_of(sockets, IsBoard, &EventSocket::VisualType);
}

// Null once the tutorial is completed, because completed sockets are filtered out before the
// search.
Engine::Ready<IEventsService::SocketPtr> DefaultEventsService::FindTutorialSocketAsync() {
    co_return FindBy(co_await ListActiveAsync(false), &EventSocket::TemplateId, TutorialEventId);
}

// The id goes in as the custom value for the triggers. Nothing limits the call to that template,
// so others that are due can start with it.
Engine::Ready<> DefaultEventsService::StartTutorialEventAsync() {
    return RefreshEventsAsync(std::string(TutorialEventId), nullptr);
}

Engine::Ready<> DefaultEventsService::UnlockEvents() {
    const Shared<Properties> player = PlayerOf(_userService);
    if (player->EventsSockets.empty() || player->EventsUnlocked) co_return;
    co_await _userService.UpdateAsync(Properties::Builder(player).EventsUnlocked(true).Build());
}

Engine::Ready<> DefaultEventsService::RefreshEventsAsync(std::optional<std::string> customValue, Engine::Random* seed) {
    // Lives in the coroutine's frame and so lasts across the awaits. A generator that is passed in
    // must last until the task is done, as it is merely referred to.
    Engine::Random own;
    Engine::Random& generator = seed ? *seed : own;
    const int cups = PlayerOf(_userService)->Collectables.Safe(CollectableType::Cups);
    TriggerWrapper events = TriggerEvents(std::move(customValue), cups, generator, GroupFilterType::Shuffle);
    List<EventSocket> created;
    for (const Shared<Event>& event : events.Triggered) {
        try {
            created.push_back(co_await AsSocketInstanceAsync(event, generator));
        } catch (const std::exception&) {
            ReportBroken(*event);
        }
    }
    // With nothing begun or ended there is no save. Indices that have run out then stay in the
    // record, and AdjustIndices leaves them out again at the next call.
    if (created.empty() && events.Collected.empty()) co_return;

    // What has been changed while the races were drawn holds.
    const Shared<Properties> player = PlayerOf(_userService);
    List<EventSocket> sockets = player->EventsSockets;
    // Taken out by Id, and before the search by TemplateId below: a template whose socket has just
    // ended can start anew in the same pass, while one that got a socket during the awaits is
    // skipped.
    std::erase_if(sockets, [&](const SocketPtr& one) { return HasAny(events.Collected, &EventSocket::Id, one->Id); });
    List<EventCounter> counters = player->EventsCounters;
    List<EventSocket> started;
    for (const SocketPtr& socket : created) {
        if (HasAny(sockets, &EventSocket::TemplateId, socket->TemplateId)) continue;
        const auto counter = std::ranges::find(counters, socket->TemplateId, &EventCounter::TemplateId);
        // Read before the erase, which makes the iterator invalid. A template with a count of 2
        // gets 3 and moves to the end of the list; one without a counter starts at 1.
        const int count = counter == counters.end() ? 1 : (*counter)->EventCount + 1;
        if (counter != counters.end()) counters.erase(counter);
        counters.push_back(Share(EventCounter{socket->TemplateId, count}));
        started.push_back(EventSocket::Builder(socket).SerialNumber(count).Build());
    }
    if (!started.empty())
        _loggerService.Debug("[Events]: Triggered events... " + _serializeService.AsStringUnsafe(started));
    for (const SocketPtr& socket : started)
        _analyticsService.Event(
            MetaEventStarted(socket->TemplateId, int(ChainOf(*socket).size()), socket->SerialNumber));

    sockets.insert(sockets.end(), started.begin(), started.end());
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .EventsCounters(std::move(counters))
                                          .EventsSockets(std::move(sockets))
                                          .EventsIndices(std::move(events.Indices))
                                          .Build());
}

// To be called where its error is caught: one broken template doesn't keep the others away.
void DefaultEventsService::ReportBroken(const Event& event) const {
    _loggerService.Error("[Events]: The event " + event.TemplateId + " is broken and left out");
    _loggerService.Error(std::current_exception());
}

DefaultEventsService::TriggerWrapper DefaultEventsService::TriggerEvents(std::optional<std::string> customValue,
                                                                         int cupsValue, Engine::Random& generator,
                                                                         GroupFilterType filterType) {
    const Shared<Properties> player = PlayerOf(_userService);
    TriggerWrapper result;
    for (const SocketPtr& socket : player->EventsSockets)
        (OutdatedOrComplete(*socket) ? result.Collected : result.Active).push_back(socket);
    _loggerService.Debug("[Events]: Collected events... " + _serializeService.AsStringUnsafe(result.Collected));
    _loggerService.Debug("[Events]: Active events... " + _serializeService.AsStringUnsafe(result.Active));
    // Has to come before the context is built, since the triggers get the adjusted indices and not
    // the saved ones: an event found to be over just now already counts as past.
    result.Indices = AdjustIndices(player->EventsIndices, result.Collected);

    const Shared<TriggerContext> context = TriggerContext::Builder()
                                               .CupsValue(cupsValue)
                                               .IgnoreMaxCupsValue(cupsValue == INT32_MAX)
                                               .SessionIndex(Platform::SessionCount(Platform::DevicePreferences()))
                                               .RaceIndex(RaceIndexExtensions::CountRaces(player->RaceIndex))
                                               .Active(result.Active)
                                               .Collected(result.Collected)
                                               .Indices(result.Indices)
                                               .CustomValue(std::move(customValue))
                                               .Build();
    List<Event> triggered;
    for (const Shared<Event>& event : ParamsOf(_paramsService)->Events->Events) {
        try {
            if (TriggerExtensions::Triggered(*event, *context)) triggered.push_back(event);
        } catch (const Engine::Error&) {
            ReportBroken(*event);
        }
    }
    result.Triggered = FilterGroups(std::move(triggered), generator, filterType);
    return result;
}

// Besides answering, it reports to analytics when the time is over. The order of the checks
// matters: a missing template or an empty chain ends the event before the code below relies on
// them.
bool DefaultEventsService::OutdatedOrComplete(const EventSocket& socket) {
    const Shared<Event> event = FindTemplate(socket.TemplateId);
    if (!event) return true;
    const List<Chain> steps = ChainOf(socket);
    if (steps.empty()) {
        _loggerService.Error("[Events]: The event " + socket.TemplateId + " has no races and is dropped");
        return true;
    }
    // A place won keeps the socket active even past the end of its time, so this stands before the
    // time check.
    if (socket.WonPlace > 0) return false;
    if (event->DurationSeconds > 0) {
        // It stays until its time is over, whether or not it is won.
        if (!IsTimeUp(socket)) return false;
        CompleteEvent(socket, MetaEventCompleteType::Expired);
        return true;
    }
    // The highest Index counts, not the number or order of the steps: with a last Index of 4 the
    // event goes on at CurrentIndex 4 and is over at 5. Empty chains were turned away above, so
    // there is a maximum to take.
    const int last = (*std::ranges::max_element(steps, {}, [](const auto& step) { return step->Index; }))->Index;
    return last < socket.CurrentIndex || socket.Completed;
}

// The end itself still belongs to the event: one of 3600 seconds created at 12:00 still runs at
// 13:00:00 exactly. One without a duration doesn't run out, and here neither does one whose
// template is gone.
bool DefaultEventsService::IsTimeUp(const EventSocket& socket) const {
    const Shared<Event> event = FindTemplate(socket.TemplateId);
    return event && event->DurationSeconds > 0 &&
           socket.CreatedAt + Engine::Duration::FromSeconds(event->DurationSeconds) < _timeService.Current();
}

void DefaultEventsService::CompleteEvent(const EventSocket& socket, MetaEventCompleteType type) {
    const int length = int(ChainOf(socket).size());
    const int completed = type == MetaEventCompleteType::Expired ? socket.CurrentIndex + 1 : length;
    _analyticsService.Event(MetaEventCompleted(socket.TemplateId, length, completed, socket.SerialNumber, type));
}

// What finished events leave behind: a static one keeps its template away for good, a generated one until it is due
// again.
List<EventIndex> DefaultEventsService::AdjustIndices(const List<EventIndex>& current,
                                                     const List<EventSocket>& collected) const {
    const Engine::DateTime now = _timeService.Current();
    List<EventIndex> result;
    std::ranges::copy_if(current, std::back_inserter(result), [&](const Shared<EventIndex>& index) {
        return index->Type == EventIndexType::Static || (index->ReoccursAt && *index->ReoccursAt > now);
    });
    for (const SocketPtr& socket : collected) {
        const Shared<Event> event = FindTemplate(socket->TemplateId);
        const Trigger* recurrence = event ? EventExtensions::DynamicTrigger(*event) : nullptr;
        if (!recurrence || ChainOf(*socket).empty()) continue;  // without races it never took place
        // Counted from the creation and not from now, so that collecting a socket late doesn't
        // shift the schedule. For an event without a duration the search for the next date starts
        // at its creation.
        Engine::DateTime reoccursAt = socket->CreatedAt + Engine::Duration::FromSeconds(event->DurationSeconds);
        try {
            reoccursAt = TriggerExtensions::AsDateAfter(*recurrence, reoccursAt);
        } catch (const Engine::Error&) {
            ReportBroken(*event);
            continue;
        }
        // A date already past would hold nothing back: if the trigger names Wednesday and the
        // socket is collected on Friday, no index is written.
        if (reoccursAt < now) continue;
        std::erase_if(result, [&](const auto& index) { return index->TemplateId == socket->TemplateId; });
        const bool isDynamic = EventSocketExtensions::Dynamic(*socket);
        result.push_back(
            Share(EventIndex{isDynamic ? EventIndexType::Dynamic : EventIndexType::Static, socket->TemplateId,
                             socket->VisualType, now, socket->ActiveGroup, reoccursAt}));
    }
    _loggerService.Debug("[Events]: Adjusted indices... " + _serializeService.AsStringUnsafe(result));
    return result;
}

List<Event> DefaultEventsService::FilterGroups(List<Event> triggered, Engine::Random& generator,
                                               GroupFilterType filterType) {
    constexpr std::string_view defaultGroup = "default";
    // A vector keeps the groups in the order in which the templates first name them. The generator
    // is used group by group, so this order also bears on what a given seed yields.
    std::vector<std::pair<std::string, List<Event>>> groups;
    for (const Shared<Event>& event : triggered) {
        std::string key = EventExtensions::ActiveGroup(*event);
        if (key.empty()) key = defaultGroup;
        auto group = std::ranges::find(groups, key, [](const auto& one) { return one.first; });
        if (group == groups.end()) group = groups.insert(group, {key, {}});
        group->second.push_back(event);
    }
    List<Event> result;
    for (auto& [key, members] : groups) {
        if (key != defaultGroup) {
            // The first member's limit holds for the whole group. A negative one is raised to 0,
            // as the cast to an unsigned type would turn it into a huge number; 0 then drops the
            // group.
            const std::size_t allowed = std::size_t(std::max(0, EventExtensions::AllowedActiveCount(*members[0])));
            if (allowed < members.size()) {
                if (filterType == GroupFilterType::Nearest) {
                    // Keeps those with the lowest cups: of 300, 100 and 200 with two allowed, 100
                    // and 200 stay. Equal cups keep the order of the params.
                    std::ranges::stable_sort(members, {}, [](const Shared<Event>& event) { return event->Cups; });
                    members.resize(allowed);
                } else {
                    members = Utils::EnumerableExtensions::Shuffle(members, &generator).Take(allowed);
                }
            }
        }
        for (const Shared<Event>& event : members)
            if (key == defaultGroup ||
                std::ranges::none_of(result, [&](const auto& one) { return one->TemplateId == event->TemplateId; }))
                result.push_back(event);
    }
    return result;
}

Engine::Ready<List<EventLock>> DefaultEventsService::ListLockedAsync(Engine::Random* seed) {
    // As long as the tutorial runs, nothing is listed as locked.
    if (co_await FindTutorialSocketAsync()) co_return List<EventLock>();
    Engine::Random own;
    // No custom value and the highest cups, so that templates the player has too few cups for come
    // up too. Nearest then picks by cups instead of by chance.
    const TriggerWrapper upcoming = TriggerEvents({}, INT32_MAX, seed ? *seed : own, GroupFilterType::Nearest);

    List<Event> activeTemplates;
    for (const SocketPtr& socket : co_await ListActiveAsync(true))
        if (const Shared<Event> event = FindTemplate(socket->TemplateId)) activeTemplates.push_back(event);

    List<EventLock> locks;
    for (const Shared<Event>& event : upcoming.Triggered)
        locks.push_back(Share(EventLock{event, {}}));
    std::ranges::stable_sort(locks, {}, [](const Shared<EventLock>& lock) { return lock->Event->Cups; });
    const Engine::DateTime now = _timeService.Current();
    for (const Shared<EventIndex>& index : upcoming.Indices) {
        if (!index->ReoccursAt || *index->ReoccursAt <= now) continue;
        if (*index->ReoccursAt - now >= Engine::Duration::FromDays(OneTimeDays)) continue;
        const bool isActive = std::ranges::any_of(activeTemplates, [&](const Shared<Event>& event) {
            return event->TemplateId == index->TemplateId && index->ActiveGroup == EventExtensions::ActiveGroup(*event);
        });
        const Shared<Event> event = FindTemplate(index->TemplateId);
        if (!isActive && event) locks.push_back(Share(EventLock{event, index->ReoccursAt}));
    }

    // For a section that has an active event, its two highest ones; of all others together, the lowest.
    std::vector<std::pair<EventSortType, List<EventLock>>> sections;
    for (const Shared<EventLock>& lock : locks) {
        const EventSortType type = EventExtensions::AsSortType(*lock->Event);
        auto section = std::ranges::find(sections, type, [](const auto& one) { return one.first; });
        if (section == sections.end()) section = sections.insert(section, {type, {}});
        section->second.push_back(lock);
    }
    const auto byCups = [](const Shared<EventLock>& lock) { return lock->Event->Cups; };
    List<EventLock> result;
    Shared<EventLock> lowest;
    for (auto& [type, members] : sections) {
        const bool isActive = std::ranges::any_of(
            activeTemplates, [&](const Shared<Event>& event) { return EventExtensions::AsSortType(*event) == type; });
        if (isActive) {
            // Sorted once more, since the recurring events were appended after the first sort.
            // With five members, first is 3, which leaves the last two.
            std::ranges::stable_sort(members, {}, byCups);
            const std::size_t first = members.size() > MaxLockedEvents ? members.size() - MaxLockedEvents : 0;
            result.insert(result.end(), members.begin() + std::ptrdiff_t(first), members.end());
        } else if (!lowest || members.front()->Event->Cups < lowest->Event->Cups) {
            // The comparison is strict, so with equal cups the section found first keeps its
            // place. A section is made together with its first lock, so front() exists.
            lowest = members.front();
        }
    }
    if (lowest) result.push_back(lowest);
    co_return result;
}

}
