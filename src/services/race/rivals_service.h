#pragma once

#include <optional>

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Random;
}

namespace Tavren::Services {

struct RivalsBase {
    Models::Shared<Models::RaceBase> Race;
    Models::Shared<Models::TrackPool> TrackPool;
    float RequiredMetaScore = 0.0f;
    int RivalsCount = 0;
    bool Duel = false;
    int TargetPlace = 0;       // the player's worked-out place, from 1
    int PlayerStartPlace = 0;  // on the grid, from 1
    bool ArtificialTargetPlace = false;
};

struct RivalsOptions {
    std::optional<int> OptionalTargetPlace;
    Engine::Random* RandomSeed = nullptr;  // an unseeded one stands in for none
    Models::List<Models::RaceSubject> SandboxRivals;
    std::optional<Models::PoolStrategy> PoolStrategy;
    std::optional<bool> FullPoolLog;
};

struct IRivalsService {
    virtual ~IRivalsService() = default;
    // Everyone in the race, the player included, by finishing place.
    virtual Engine::Ready<Models::List<Models::RaceSubject>> RivalsAsync(RivalsBase rivalsBase,
                                                                         Models::Shared<Models::RaceBase> raceBase,
                                                                         RivalsOptions options) = 0;
};

}
