#pragma once

#include <optional>

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// What the race scene knows better than the service. Everything may be left out.
struct RaceOptions {
    std::optional<int> OptionalTargetPlace;       // the player's place in the line-up; changes no reward
    std::optional<int> OptionalPlayerStartPlace;  // on the grid, from 1
    std::optional<int> OptionalRivalsCount;       // of a race that isn't a duel
    std::optional<bool> OptionalDuel;
    bool HasNitro = false;
    Models::List<Models::RaceSubject> SandboxRivals;
    std::optional<Models::PoolStrategy> PoolStrategy;
    std::optional<bool> FullPoolLog;
};

struct AdjustResultOptions {
    Models::List<Models::RaceSubject> Subjects;  // in finishing order
    int PlaceOverride = 0;                       // the player's shown place, from 1
    bool HasNitro = false;
};

// Decides how a race ends before it is shown, and saves it afterwards.
struct IRaceService {
    virtual ~IRaceService() = default;
    // The same race with the same player record gives the same result.
    virtual Engine::Ready<Models::Shared<Models::RaceResult>> SimulateAsync(Models::Shared<Models::RaceBase> raceBase,
                                                                            RaceOptions options = {}) = 0;
    virtual Engine::Ready<Models::Shared<Models::RaceResult>> AdjustAsync(Models::Shared<Models::RaceResult> raceResult,
                                                                          AdjustResultOptions options) = 0;
    virtual Engine::Task<> PersistAsync(Models::Shared<Models::RaceResult> result) = 0;
};

}
