/*
 * Sets the contract for reading the pilot, training it and deriving boosted copies for a race.
 * Results come as Ready values, so an implementation may answer at once or await other services
 * first.
 */
#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

struct IPilotService {
    using PilotPtr = Models::Shared<Models::Pilot>;

    virtual ~IPilotService() = default;
    virtual Engine::Ready<int> LevelUpAvailableCountAsync() = 0;  // trainings that are possible now, 0 to 2
    virtual Engine::Ready<PilotPtr> CurrentAsync() = 0;           // hired on first use
    virtual Engine::Ready<PilotPtr> UpgradeAsync(Models::List<Models::RouletteItemContext> rewards) = 0;
    // Changed copies, not saved.
    virtual Engine::Ready<PilotPtr> ApplySurfaceAsync(PilotPtr pilot,
                                                      Models::Shared<Models::BoxSurfaceRewardResult> surface) = 0;
    // As the change lives only in the returned pilot, the caller must go on with that one.
    virtual Engine::Ready<PilotPtr> ApplyUltraNitroAsync(PilotPtr pilot) = 0;
};

}
