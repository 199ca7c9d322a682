#pragma once

#include <optional>
#include <string>
#include <utility>

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Random;
}

namespace Tavren::Services {

// The timed events of the player, their race chains and the tickets they are paid with.
struct IEventsService {
    using SocketPtr = Models::Shared<Models::EventSocket>;

    virtual ~IEventsService() = default;
    virtual Engine::Ready<Models::Shared<Models::Event>> FindAsync(SocketPtr socket) = 0;  // null: the template is gone
    virtual Engine::Ready<Models::List<Models::Chain>> FindChainAsync(SocketPtr socket) = 0;
    // The step to race next. Past the end: the last one, or null when unsafe.
    virtual Engine::Ready<Models::Shared<Models::Chain>> FindStepAsync(SocketPtr socket, bool isUnsafe) = 0;
    virtual Engine::Ready<Engine::Duration> NextTicketAfterAsync() = 0;
    virtual Engine::Ready<Models::List<Models::EventSocket>> ListActiveAsync(bool includeComplete) = 0;
    virtual Engine::Ready<Models::List<Models::EventLock>> ListLockedAsync(Engine::Random* seed = nullptr) = 0;
    virtual Engine::Ready<> RefreshEventsAsync(std::optional<std::string> customValue = {},
                                               Engine::Random* seed = nullptr) = 0;
    virtual Engine::Ready<> RefreshTicketsAsync() = 0;
    virtual Engine::Ready<> SpendTicketAsync() = 0;
    // The viewed event and the soft currency that it paid.
    virtual Engine::Ready<std::pair<SocketPtr, Models::Collectable>> ViewEventAsync(SocketPtr socket) = 0;
    virtual Engine::Ready<> MarkRulesReadAsync(SocketPtr socket) = 0;
    virtual Engine::Ready<SocketPtr> RetryEventAsync(SocketPtr socket) = 0;
    virtual Engine::Ready<> UnlockEvents() = 0;
    virtual Engine::Ready<Models::Shared<Models::Track>> FindTrackAsync(Models::Shared<Models::Chain> step) = 0;
    virtual Engine::Ready<Models::Shared<Models::EventResult>> CompleteNextAsync(
        Models::Shared<Models::EventContext> context, Models::Shared<Models::RaceResult> raceResult, bool persist) = 0;
    virtual Models::Shared<Models::EventReward> FindLastReward(const Models::Event& event) = 0;  // null: none
    virtual Engine::Ready<bool> HasDiceEventActive() = 0;
    virtual Engine::Ready<SocketPtr> FindTutorialSocketAsync() = 0;  // null: none
    virtual Engine::Ready<> StartTutorialEventAsync() = 0;
};

}
