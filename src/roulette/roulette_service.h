#pragma once

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/collectable.h"
#include "model/forward.h"

namespace Tavren::Services {

// The rules of the pilot training roulette.
struct IRouletteService {
    virtual ~IRouletteService() = default;
    virtual Engine::Task<> AccelerateNextSpinAsync() = 0;  // by one advertisement
    virtual Engine::Task<> ApplySpinAsync() = 0;
    virtual Engine::Task<> SpendDumbbellsAsync() = 0;
    virtual Engine::Task<Models::List<Models::RouletteItemContext>> ListAsync() = 0;     // one for each pool
    virtual Engine::Task<Models::List<Models::RouletteItemContext>> RewardsAsync() = 0;  // of the next spin
    virtual Engine::Task<bool> TryCompleteNextSpinAsync(int amount) = 0;                 // for hard currency
    virtual Engine::Task<bool> HasEnoughAsync() = 0;
    virtual Engine::Task<bool> CanSpinAsync() = 0;  // has enough, and the pilot doesn't rest
    virtual Engine::Task<Models::CompositeCollectable> SpinCostAsync() = 0;
    virtual Engine::Task<> RefreshFreeSpinAsync() = 0;
    virtual Engine::Task<> SpendFreeSpinAsync() = 0;
    virtual Engine::Task<Engine::Duration> FreeSpinTimeLeft() = 0;
    virtual Engine::Task<> RefreshSkipTimerAsync() = 0;
    virtual Engine::Task<Engine::Duration> SkipTimerTimeLeft() = 0;
};

}
