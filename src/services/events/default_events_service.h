/*
 * Declares the service that takes a player's events from trigger to result. It holds nothing but
 * references to other services: sockets, counters and indices are read from the player's record
 * and saved back to it, and the templates come from the params. The public calls return tasks,
 * FindLastReward apart, while private helpers decide what is over, what may start and what a
 * finished event leaves behind.
 */
#pragma once

#include "model/event.h"
#include "services/events/events_service.h"

namespace Lumo {
// Names are enough here, as the services are just held and passed by reference, which spares the
// includes.
class IAnalyticsService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct IUserService;
}

namespace Tavren::Services {

struct IBoxesService;
struct ICarService;
struct IPilotService;
struct IProgressService;
struct ITracksService;
struct IVirtualTimeService;
// An enum class has int beneath it unless told otherwise, so it can be passed by value without its
// list of values.
enum class MetaEventCompleteType;

// How a group of events that could all start is thinned out.
enum class GroupFilterType {
    // By chance, for the events that are really started.
    Shuffle,
    Nearest  // by cups
};

class DefaultEventsService final : public IEventsService {
public:
    static constexpr int MinRequiredCarLevel = 1;
    static constexpr int MinBaseMetaScore = 10;
    static constexpr int MaxLockedEvents = 2;  // listed for a section that has an active event
    // Serves both as the template to look for and as the custom value given to the triggers, so a
    // change here has to go with one in the params.
    static constexpr std::string_view TutorialEventId = "darU5Tutorial";
    static constexpr double OneTimeDays = 10000;  // an event that comes back so late doesn't come back

    DefaultEventsService(Lumo::IParamsService& paramsService, Lumo::IUserService& userService,
                         Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService,
                         IVirtualTimeService& timeService, IBoxesService& boxesService,
                         IProgressService& progressService, IPilotService& pilotService, ITracksService& tracksService,
                         ICarService& carService, Lumo::IAnalyticsService& analyticsService);

    // default_events_service.cpp
    Engine::Ready<Models::Shared<Models::Event>> FindAsync(SocketPtr socket) override;
    Engine::Ready<Models::List<Models::EventSocket>> ListActiveAsync(bool includeComplete) override;
    // Looks past what the player's cups allow now, so that it can show events still to come;
    // nothing is saved.
    Engine::Ready<Models::List<Models::EventLock>> ListLockedAsync(Engine::Random* seed) override;
    Engine::Ready<> RefreshEventsAsync(std::optional<std::string> customValue, Engine::Random* seed) override;
    Engine::Ready<> UnlockEvents() override;
    Engine::Ready<bool> HasDiceEventActive() override;
    Engine::Ready<SocketPtr> FindTutorialSocketAsync() override;
    Engine::Ready<> StartTutorialEventAsync() override;

    // event_chains.cpp
    Engine::Ready<Models::List<Models::Chain>> FindChainAsync(SocketPtr socket) override;
    Engine::Ready<Models::Shared<Models::Chain>> FindStepAsync(SocketPtr socket, bool isUnsafe) override;

    // event_races.cpp
    Engine::Ready<std::pair<SocketPtr, Models::Collectable>> ViewEventAsync(SocketPtr socket) override;
    Engine::Ready<> MarkRulesReadAsync(SocketPtr socket) override;
    Engine::Ready<SocketPtr> RetryEventAsync(SocketPtr socket) override;
    Engine::Ready<Models::Shared<Models::Track>> FindTrackAsync(Models::Shared<Models::Chain> step) override;
    Engine::Ready<Models::Shared<Models::EventResult>> CompleteNextAsync(Models::Shared<Models::EventContext> context,
                                                                         Models::Shared<Models::RaceResult> raceResult,
                                                                         bool persist) override;
    Models::Shared<Models::EventReward> FindLastReward(const Models::Event& event) override;
    Engine::Ready<Engine::Duration> NextTicketAfterAsync() override;
    Engine::Ready<> RefreshTicketsAsync() override;
    Engine::Ready<> SpendTicketAsync() override;

private:
    // What one pass of TriggerEvents finds, as a snapshot. Once its caller has awaited something
    // the player's record may have moved on, so RefreshEventsAsync reads that again before it
    // saves.
    struct TriggerWrapper {
        Models::List<Models::Event> Triggered;  // to start now
        // Over by now, but still in the player's record until the caller saves.
        Models::List<Models::EventSocket> Collected;
        // The remaining sockets; with Collected they make up the list in the record.
        Models::List<Models::EventSocket> Active;
        // As they stand once the collected sockets are accounted for.
        Models::List<Models::EventIndex> Indices;
    };
    // Saves nothing itself: the indices and the removal of collected sockets take effect when the
    // caller updates the player.
    TriggerWrapper TriggerEvents(std::optional<std::string> customValue, int cupsValue, Engine::Random& generator,
                                 GroupFilterType filterType);
    bool OutdatedOrComplete(const Models::EventSocket& socket);
    Models::List<Models::EventIndex> AdjustIndices(const Models::List<Models::EventIndex>& current,
                                                   const Models::List<Models::EventSocket>& collected) const;
    // Static, as it needs no service: the events and the generator come in as arguments. The
    // default group passes without being thinned out.
    static Models::List<Models::Event> FilterGroups(Models::List<Models::Event> triggered, Engine::Random& generator,
                                                    GroupFilterType filterType);
    Models::Shared<Models::Event> FindTemplate(std::string_view templateId) const;
    Models::List<Models::Chain> ChainOf(const Models::EventSocket& socket) const;
    // Leaves the socket as it is and just reports its end to analytics, with the type given.
    void CompleteEvent(const Models::EventSocket& socket, MetaEventCompleteType type);
    void ReportBroken(const Models::Event& event) const;

    // May throw for a broken template: RefreshEventsAsync calls it inside a try for each event and
    // goes on with the next.
    Engine::Ready<SocketPtr> AsSocketInstanceAsync(Models::Shared<Models::Event> event, Engine::Random& generator);
    // Races as the pool says, each with its own difficulty.
    Engine::Ready<Models::List<Models::Chain>> DrawChainAsync(std::string poolId, std::string socketId,
                                                              Engine::Random& generator);
    void LogRace(int index, const Models::Shared<Models::Chain>& race, const Models::Car& car);
    Engine::Ready<Models::List<Models::Track>> FetchTracksAsync(Models::Shared<Models::Pool> pool, int count,
                                                                Engine::Random& generator);
    Engine::Ready<Models::Shared<Models::Car>> FetchPlayerCarAsync(Models::Shared<Models::Track> track,
                                                                   std::uint32_t seed);
    SocketPtr Latest(const Models::EventSocket& socket) const;
    SocketPtr Running(const Models::EventSocket& socket) const;
    bool IsTimeUp(const Models::EventSocket& socket) const;
    Engine::Ready<> SaveSocketAsync(SocketPtr socket);
    Engine::Ready<Models::Shared<Models::EventResult>> FailStepAsync(Models::Shared<Models::EventContext> context,
                                                                     Models::Shared<Models::Event> event, bool persist);

    // References, so the services have to outlive this object.
    Lumo::IParamsService& _paramsService;
    Lumo::IUserService& _userService;
    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
    IVirtualTimeService& _timeService;
    IBoxesService& _boxesService;
    IProgressService& _progressService;
    IPilotService& _pilotService;
    ITracksService& _tracksService;
    ICarService& _carService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
