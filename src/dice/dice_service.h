#pragma once

#include "engine/core/clock.h"
#include "engine/core/task.h"

namespace Tavren::Services {

struct IDiceService {
    virtual ~IDiceService() = default;
    virtual Engine::Task<Engine::Duration> NextDiceAfterAsync() = 0;
    virtual Engine::Task<> RefreshDicesAsync() = 0;  // adds the dice that are due
    virtual Engine::Task<> SpendSimpleDiceAsync() = 0;
    virtual Engine::Task<> ResetDiceProgressAsync() = 0;
    virtual Engine::Task<> RefreshDiceSeedIndexAsync() = 0;
    virtual Engine::Task<> DiceInfoOverlayShown() = 0;
};

}
