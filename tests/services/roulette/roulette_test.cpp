/*
 * Plays the roulette and the fortune wheel through their services in a robot world, with prizes
 * and prices handed in as JSON. A test saves the state of a player, waits for a service call and
 * then reads the player afresh, since the services write their outcome there. The roulette tests
 * reckon with three separate timers, for the rest between spins, the free spins and the skipped
 * rests, and allow 0.1 minutes for the time that passes meanwhile. The wheel tests cover the draw,
 * the lists of prizes and the payment, without which no prize may be given.
 */
#include <gmock/gmock.h>

#include <set>

#include "engine/core/json.h"
#include "model/event.h"
#include "model/roulette.h"
#include "robot_player/robot_world.h"
#include "services/events/default_wheel_service.h"
#include "services/events/wheel_draw.h"
#include "services/events/wheel_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/roulette/roulette_service.h"
#include "support/test_params.h"
#include "support/test_services.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using Engine::Duration;
using Tavren::Robot::RobotWorld;

namespace {

Shared<ParamsWrapper> RouletteParams() {
    // The roulette tests count on these numbers. Place 1 has a win rate of 0, so only the promise
    // under spin index 1 can bring it. At the lower level a rest lasts 600 seconds, which is 10
    // minutes; a skip comes back after 120 minutes and a free spin after 60.
    return ParamsWrapper::Builder(TestParams())
        .Roulette(Share(Engine::FromJson<RouletteWrapper>(R"({
            "values": [{"index": 0, "winRate": 1, "values": "plain:1:1"}, {"index": 1, "winRate": 0, "values": "icy:9:1, offroad:2:1"},
                       {"index": 2, "winRate": 8, "values": "offroad:2:1"}, {"index": 3, "winRate": 1, "values": "rainy:3:1"}],
            "levels": [{"requiredCups": -1, "timeToRefreshSeconds": 600, "baseDumbbellsPrice": 3},
                       {"requiredCups": 100, "timeToRefreshSeconds": 1200, "baseDumbbellsPrice": 7}],
            "spins": [{"index": 1, "result": "icy:9, plain:50, offroad:2"}],
            "settings": {"ResultsCount": 5, "SkipTimerPerTime": 1, "SkipTimerMaxCount": 2, "SkipTimerRefreshSeconds": 7200,
                         "FreeSpinPerTime": 1, "FreeSpinMaxCount": 1, "FreeSpinRefreshSeconds": 3600}})")))
        .Build();
}

struct RouletteTest : testing::Test {
    // World must stay declared before Roulette, because members are initialised in that order and
    // the reference is taken from it.
    RobotWorld World{RouletteParams()};
    IRouletteService& Roulette = World.Get<IRouletteService>();

    Shared<RouletteIndex> Index() { return World.Player()->RouletteIndex; }
    // Replaces the collectables and the roulette index as a whole, so what a test leaves out of
    // the index falls back to its default, while the other properties of the player are kept.
    void Hold(CompositeCollectable held, RouletteIndex::Builder index) {
        World.Save(Properties::Builder(World.Player()).Collectables(held).RouletteIndex(index.Build()));
    }
};

TEST_F(RouletteTest, DrawsEachPlaceOnceAndNeverAHopelessOne) {
    int first[4] = {};
    for (int spin = 0; spin < 2000; ++spin) {
        std::vector<int> places;
        for (const auto& reward : World.Wait(Roulette.RewardsAsync()))
            places.push_back(reward->Index);
        // Five results are set, but only three places have a win rate above 0, and no other may
        // show up. A failure ends the test here, so places[0] below exists and fits the array.
        ASSERT_EQ(std::set(places.begin(), places.end()), (std::set{0, 2, 3}));
        ++first[places[0]];
    }
    // The win rates 1, 8 and 1 add up to 10, so place 2 should come first in 8 of 10 spins, 1600
    // of 2000, and place 0 in 200.
    EXPECT_NEAR(first[2], 1600, 100);
    EXPECT_NEAR(first[0], 200, 70);
}

TEST_F(RouletteTest, KeepsItsPromises) {
    // A spin count of 1 meets the promise with index 1, so its three results come in their written
    // order instead of a draw, and place 1 appears despite its win rate of 0.
    Hold({}, RouletteIndex::Builder().SpinCount(1));
    const List<RouletteItemContext> rewards = World.Wait(Roulette.RewardsAsync());
    ASSERT_EQ(rewards.size(), 3u);
    EXPECT_EQ(rewards[0]->Index, 1);
    EXPECT_EQ(rewards[0]->Value.Count, 9);
    EXPECT_EQ(rewards[1]->Index, 0);  // shows its surface, though never so many points
    EXPECT_EQ(rewards[1]->Value.Count, 50);
    EXPECT_EQ(rewards[2]->Index, 2);  // always shows it, unlike the first place that might
}

TEST_F(RouletteTest, IsOnlyPromisedToARestedPilot) {
    const Engine::DateTime now = Engine::Clock::Now();
    // Counts the trainings on offer for a rest that ends the given minutes from now.
    // HasEnoughAsync looks at the price and holds whether or not the pilot still rests, so the
    // difference below can only come from the rest.
    const auto trainings = [&](int minutes) {
        Hold({{CollectableType::SimpleDumbbell, 100}},
             RouletteIndex::Builder().NextSpinAvailableAt(now + Duration::FromMinutes(minutes)));
        World.Save(Properties::Builder(World.Player()).MaxCups(100000));
        EXPECT_TRUE(World.Wait(Roulette.HasEnoughAsync()));
        return World.Wait(World.Get<IPilotService>().LevelUpAvailableCountAsync());
    };
    EXPECT_EQ(trainings(-5), trainings(5) + 1);
}

TEST_F(RouletteTest, IsPaidWithFreeSpinsOrDumbbells) {
    const Engine::DateTime now = Engine::Clock::Now();
    Hold({{CollectableType::SimpleDumbbell, 6}, {CollectableType::Cups, 100}}, RouletteIndex::Builder());
    // The level that asks for 100 cups begins only above them: with exactly 100 the price is still
    // 3, with 101 it is 7 and the 6 dumbbells fall short.
    EXPECT_EQ(World.Wait(Roulette.SpinCostAsync()).Safe(CollectableType::SimpleDumbbell), 3);
    EXPECT_TRUE(World.Wait(Roulette.HasEnoughAsync()));
    Hold({{CollectableType::SimpleDumbbell, 6}, {CollectableType::Cups, 101}}, RouletteIndex::Builder());
    EXPECT_FALSE(World.Wait(Roulette.HasEnoughAsync()));

    // The last free spin came 90 minutes ago, so the next one is here, and another one in half an hour.
    Hold({}, RouletteIndex::Builder().LastFreeSpinRefreshAt(now - Duration::FromMinutes(90)));
    World.Wait(Roulette.RefreshFreeSpinAsync());
    EXPECT_EQ(Index()->FreeSpinCount, 1);
    EXPECT_NEAR(World.Wait(Roulette.FreeSpinTimeLeft()).TotalMinutes(), 30, 0.1);
    // Spent twice with one in hand: the count must stop at 0 and not go below.
    World.Wait(Roulette.SpendFreeSpinAsync());
    World.Wait(Roulette.SpendFreeSpinAsync());
    EXPECT_EQ(Index()->FreeSpinCount, 0);
    EXPECT_NEAR(World.Wait(Roulette.FreeSpinTimeLeft()).TotalMinutes(), 60, 0.1);  // a whole one from here
}

TEST_F(RouletteTest, RestsAfterASpinUnlessItIsSkipped) {
    Hold({{CollectableType::Hard, 10}}, RouletteIndex::Builder().SkipTimerCount(1));
    const auto wait = [&] { return (Index()->NextSpinAvailableAt - Engine::Clock::Now()).TotalMinutes(); };
    // The first spin uses up the one skip in hand and brings no rest. The second finds none left
    // and has to rest the full 10 minutes.
    World.Wait(Roulette.ApplySpinAsync());
    EXPECT_NEAR(wait(), 0, 0.1);
    World.Wait(Roulette.ApplySpinAsync());
    EXPECT_NEAR(wait(), 10, 0.1);
    EXPECT_EQ(Index()->SpinCount, 2);
    // The price of 11 is more than the 10 held, so the call fails and must leave the rest as it
    // is.
    EXPECT_FALSE(World.Wait(Roulette.TryCompleteNextSpinAsync(11)));
    EXPECT_NEAR(wait(), 10, 0.1);
    // Takes 30 minutes off, even past the present, so 10 becomes -20. The spin after it starts a
    // new rest, which the whole 10 of Hard then buys off.
    World.Wait(Roulette.AccelerateNextSpinAsync());
    EXPECT_NEAR(wait(), -20, 0.1);
    World.Wait(Roulette.ApplySpinAsync());
    EXPECT_TRUE(World.Wait(Roulette.TryCompleteNextSpinAsync(10)));
    EXPECT_NEAR(wait(), 0, 0.1);
    EXPECT_EQ(World.Player()->Collectables.Safe(CollectableType::Hard), 0);
    // With the rest over there is nothing to pay for, and a negative price must not add to the
    // player's Hard.
    EXPECT_TRUE(World.Wait(Roulette.TryCompleteNextSpinAsync(-30)));  // has ended already
    EXPECT_EQ(World.Player()->Collectables.Safe(CollectableType::Hard), 0);
}

TEST_F(RouletteTest, SkippedRestsComeBackInTime) {
    const auto isBackIn = [&](int minutes) {
        EXPECT_NEAR(World.Wait(Roulette.SkipTimerTimeLeft()).TotalMinutes(), minutes, 0.1);
    };
    // One skip comes back every 120 minutes. After 150 one is due, and the next follows at 240, so
    // in 90. The second refresh must not hand out the same one again.
    Hold({}, RouletteIndex::Builder().LastSkipTimerRefreshAt(Engine::Clock::Now() - Duration::FromMinutes(150)));
    World.Wait(Roulette.RefreshSkipTimerAsync());
    EXPECT_EQ(Index()->SkipTimerCount, 1);
    isBackIn(90);
    World.Wait(Roulette.RefreshSkipTimerAsync());
    EXPECT_EQ(Index()->SkipTimerCount, 1);
    // Two is the most that can be held. Using one of them starts the wait anew.
    Hold({}, RouletteIndex::Builder().SkipTimerCount(2));
    World.Wait(Roulette.ApplySpinAsync());
    isBackIn(120);  // a whole one from here
}

TEST(FortuneWheel, PutsTheWinnerInItsPlaceAndKeepsLegendsAwayFromALegend) {
    List<WheelValuePool> pools;
    // All have the same win rate, so about 3 spins in 20 should have a legendary winner, some 75
    // of the 500; only those reach the last check of the loop.
    for (int i = 0; i < 20; ++i)
        pools.push_back(Share(WheelValuePool{.WinRate = 1.0f, .IsLegendary = i < 3}));
    for (int spin = 0; spin < 500; ++spin) {
        const Shared<WheelValuePool> winner = WheelDraw::Reward(pools);
        const int place = WheelDraw::RewardIndex(int(pools.size()));
        const List<WheelValuePool> order = WheelDraw::SortedValues(pools, winner, place);
        // The order may only rearrange the wheel, with no value lost or doubled to bring the
        // winner to its place.
        EXPECT_THAT(order, testing::UnorderedElementsAreArray(pools));
        EXPECT_EQ(order[std::size_t(place)], winner) << place;
        EXPECT_GE(place, 10);
        EXPECT_LE(place, 13);
        if (!winner->IsLegendary) continue;
        // With 20 values the place lies between 10 and 13, so there is a neighbour on both sides.
        EXPECT_FALSE(order[std::size_t(place - 1)]->IsLegendary || order[std::size_t(place + 1)]->IsLegendary);
    }
}

TEST(FortuneWheel, ShowsWhatThePlayerCanWin) {
    RobotWorld world(ParamsWrapper::Builder(TestParams())
                         .Wheel(Share(Engine::FromJson<WheelWrapper>(R"({"values": [
            {"rewardValue": "soft:100", "winRate": 1, "previewIndex": 2},
            {"rewardValue": "soft:900", "winRate": 1},
            {"rewardValue": "+rare:2", "winRate": 1, "previewIndex": 1},
            {"rewardValue": "hard:5", "winRate": 1, "minRequiredCups": 500, "maxRequiredCups": 900},
            {"rewardValue": "nothing known:1", "winRate": 1}], "settings": {}})")))
                         .Build());
    auto& wheel = world.Get<IWheelService>();
    // Only values with a previewIndex are shown, sorted by it: the rare card with 1 comes before
    // the soft prize with 2, though it stands later in the JSON.
    const List<EventReward> preview = world.Wait(wheel.PreviewListAsync());
    ASSERT_EQ(preview.size(), 2u);
    EXPECT_EQ(preview[0]->Type, EventRewardType::Card);
    EXPECT_EQ(preview[0]->Card, GradeType::Rare);
    // Five values go in and two can be won. Soft 900 is one of them although the preview leaves it
    // out, so neither list can stand for the other.
    const List<EventReward> rewards = world.Wait(wheel.RewardsListAsync());
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards[1]->Collectable, (Collectable{CollectableType::Soft, 900}));

    world.Save(Properties::Builder(world.Player()).Collectables({{CollectableType::Hard, 7}}));
    const auto box = Share(EventReward{.Type = EventRewardType::Box, .BoxId = "eventBox"});
    // 8 is more than the 7 held, so the call fails and no box may be owed for it.
    EXPECT_FALSE(world.Wait(wheel.TryCompleteNextSpinAsync(8, box)));
    EXPECT_TRUE(world.Player()->OwedBoxes.empty());
    EXPECT_TRUE(world.Wait(wheel.TryCompleteNextSpinAsync(-1, box)));  // free
    EXPECT_EQ(world.Player()->Collectables.Safe(CollectableType::Hard), 7);
    EXPECT_EQ(world.Player()->OwedBoxes.size(), 1u);
    // What is won adds to what is left.
    const auto gems = Share(EventReward{.Collectable = Collectable{CollectableType::Hard, 60}});
    // 7 less the price of 5 leaves 2, and the 60 won make 62. Writing the prize over a balance
    // read before the payment would give 67.
    EXPECT_TRUE(world.Wait(wheel.TryCompleteNextSpinAsync(5, gems)));
    EXPECT_EQ(world.Player()->Collectables.Safe(CollectableType::Hard), 62);

    const auto won = Share(EventReward{.Type = EventRewardType::Car, .CarId = "raven", .Count = 3});
    world.Wait(wheel.ApplyRewardAsync(won));
    // The same car won twice goes into one entry, whose count grows from 3 to 6.
    world.Wait(wheel.ApplyRewardAsync(won));
    EXPECT_EQ(world.Player()->Cars.back()->Id, "raven");
    EXPECT_EQ(world.Player()->Cars.back()->Count, 6);
}

TEST(FortuneWheel, ReportsThePriceBeforeThePrize) {
    RobotWorld world(TestParams());
    TestAnalytics analytics;
    // Built by hand instead of taken from the world, so that it reports to the analytics object
    // that the test can read. It still works on the world's own player.
    DefaultWheelService wheel(world.Get<Lumo::IUserService>(), world.Get<Lumo::IParamsService>(),
                              world.Get<ICarService>(), analytics);
    world.Save(Properties::Builder(world.Player()).Collectables({{CollectableType::Hard, 7}}));
    const auto coins = Share(EventReward{.Collectable = Collectable{CollectableType::Soft, 60}});
    EXPECT_TRUE(world.Wait(wheel.TryCompleteNextSpinAsync(5, coins)));
    // ElementsAre fixes both the number and the order of the events: exactly two, the 5 spent and
    // then the 60 received.
    EXPECT_THAT(analytics.Events, testing::ElementsAre(testing::HasSubstr("resourceSpent {\"amount\":5,"),
                                                       testing::HasSubstr("resourceReceived {\"amount\":60,")));
}

}
