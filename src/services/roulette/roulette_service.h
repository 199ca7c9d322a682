#pragma once

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/collectable.h"
#include "model/forward.h"

namespace Tavren::Services {

// The rules of the pilot training roulette.
struct IRouletteService {
    virtual ~IRouletteService() = default;
    virtual Engine::Ready<> AccelerateNextSpinAsync() = 0;  // by one advertisement
    virtual Engine::Ready<> ApplySpinAsync() = 0;
    virtual Engine::Ready<> SpendDumbbellsAsync() = 0;
    virtual Engine::Ready<Models::List<Models::RouletteItemContext>> ListAsync() = 0;     // one for each pool
    virtual Engine::Ready<Models::List<Models::RouletteItemContext>> RewardsAsync() = 0;  // of the next spin
    virtual Engine::Ready<bool> TryCompleteNextSpinAsync(int amount) = 0;                 // for hard currency
    virtual Engine::Ready<bool> HasEnoughAsync() = 0;
    virtual Engine::Ready<bool> CanSpinAsync() = 0;  // has enough, and the pilot doesn't rest
    virtual Engine::Ready<Models::CompositeCollectable> SpinCostAsync() = 0;
    virtual Engine::Ready<> RefreshFreeSpinAsync() = 0;
    virtual Engine::Ready<> SpendFreeSpinAsync() = 0;
    virtual Engine::Ready<Engine::Duration> FreeSpinTimeLeft() = 0;
    virtual Engine::Ready<> RefreshSkipTimerAsync() = 0;
    virtual Engine::Ready<Engine::Duration> SkipTimerTimeLeft() = 0;
};

}
