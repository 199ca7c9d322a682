/*
 * Checks how simple dice come back with time and what a new board resets. Each test saves a player
 * with a dice count and a time of last refill, calls the dice service and reads the player again
 * from the world. Elapsed time is simulated by moving that stored time back, not by waiting.
 */
#include <gtest/gtest.h>

#include "model/dice.h"
#include "robot_player/robot_world.h"
#include "services/dice/dice_service.h"
#include "support/test_params.h"

using namespace Tavren::Models;
using Engine::Duration;

namespace {

struct DiceTest : testing::Test {
    static Shared<ParamsWrapper> Params(int seconds) {
        const DiceSettingsWrapper settings{.DiceMaxCount = 5, .SingleDiceRefreshSeconds = seconds};
        return ParamsWrapper::Builder(TestParams()).Dices(Share(DicesWrapper{.Settings = Share(settings)})).Build();
    }
    // So many dice, refilled so long ago.
    void Set(Tavren::Robot::RobotWorld& world, int count, Duration ago) {
        // The 30 flags give the reset test something to clear.
        world.Save(Properties::Builder(world.Player())
                       .Collectables({{CollectableType::SimpleDice, count}, {CollectableType::Flags, 30}})
                       .LastDiceRefreshAt(Engine::Clock::Now() - ago));
    }
    static int Count(Tavren::Robot::RobotWorld& world) {
        return world.Player()->Collectables.Safe(CollectableType::SimpleDice);
    }
};

TEST_F(DiceTest, ComeBackWithTimeUpToTheirLimit) {
    Tavren::Robot::RobotWorld world(Params(600));
    auto& service = world.Get<Tavren::Services::IDiceService>();
    // With one die per 600 seconds, 25 minutes are two whole intervals and give 2. A thousand
    // minutes would give 100, but 4 only grow to the limit of 5, while 9 held above it are not
    // cut. A refill time in the future gives and takes nothing.
    const struct {
        int Held;
        double Minutes;
        int Expected;
    } cases[] = {{0, 9, 0}, {0, 10, 1}, {0, 25, 2}, {4, 1000, 5}, {9, 1000, 9}, {1, -60, 1}};
    for (const auto& [held, minutes, expected] : cases) {
        Set(world, held, Duration::FromMinutes(minutes));
        world.Wait(service.RefreshDicesAsync());
        EXPECT_EQ(Count(world), expected) << held << " after " << minutes;
    }
    Set(world, 5, Duration::FromMinutes(1000));
    // Spending from a full set has to restart the clock. Otherwise the refill time of 1000 minutes
    // ago would make the next die due at once, not in 10 minutes.
    world.Wait(service.SpendSimpleDiceAsync());
    EXPECT_NEAR(world.Wait(service.NextDiceAfterAsync()).TotalMinutes(), 10, 0.1);
}

TEST_F(DiceTest, WithoutAnIntervalNeverComeBack) {
    Tavren::Robot::RobotWorld world(Params(0));
    auto& service = world.Get<Tavren::Services::IDiceService>();
    // One die is below the limit of 5, so only the zero interval can be what holds the refill
    // back.
    Set(world, 1, Duration::FromDays(10));
    world.Wait(service.RefreshDicesAsync());
    EXPECT_EQ(Count(world), 1);
}

TEST_F(DiceTest, ANewBoardBeginsWithoutFlagsAndWithTheNextSeed) {
    Tavren::Robot::RobotWorld world(Params(600));
    auto& service = world.Get<Tavren::Services::IDiceService>();
    Set(world, 3, {});
    world.Save(Properties::Builder(world.Player()).DiceIndex(Share(DiceIndex{.CurrentPathIndex = 7})));
    const int seed = world.Player()->DiceSeedIndex;
    world.Wait(service.ResetDiceProgressAsync());
    EXPECT_EQ(world.Player()->Collectables.Safe(CollectableType::Flags), 0);
    EXPECT_EQ(Count(world), 3);
    EXPECT_FALSE(world.Player()->DiceIndex);
    EXPECT_EQ(world.Player()->DiceSeedIndex, seed + 1);
}

}
