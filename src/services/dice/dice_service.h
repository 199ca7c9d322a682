#pragma once

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "services/dice/dice_board.h"

namespace Tavren::Services {

struct IDiceService {
    virtual ~IDiceService() = default;
    virtual Engine::Ready<Engine::Duration> NextDiceAfterAsync() = 0;
    virtual Engine::Ready<> RefreshDicesAsync() = 0;  // adds the dice that are due
    virtual Engine::Ready<> SpendSimpleDiceAsync() = 0;
    // Takes such a die and gives everything that the move brings, in one change: screens only show it. Nothing happens
    // without such a die.
    virtual Engine::Ready<std::optional<Models::DiceMove>> MoveAsync(Models::DiceType dice, int number,
                                                                     std::string socketId) = 0;
    // Takes one of the throws in the pit stop. A double ends them, and gives what it wins; null: it was none.
    virtual Engine::Ready<Models::Shared<Models::DiceReward>> PayPitStopAsync(int first, int second) = 0;
    virtual Engine::Ready<> ResetDiceProgressAsync() = 0;
    virtual Engine::Ready<> RefreshDiceSeedIndexAsync() = 0;
    virtual Engine::Ready<> DiceInfoOverlayShown() = 0;
};

}
