/*
 * Checks the player's garage: listing, levelling, selecting and drawing cars, ranking them for a
 * track, and training the pilot. Tests write cars straight into the saved player and then ask the
 * car or pilot service about them. The starting player already owns the fox, so it appears in
 * expectations without being added. Several tests compare the service's answer with the raw
 * record, because the two may differ.
 */
#include <gmock/gmock.h>

#include "engine/core/random.h"
#include "model/box.h"
#include "model/race.h"
#include "model/roulette.h"
#include "robot_player/robot_world.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "support/progress_world.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace {

// The parameters can be passed in so that a derived fixture runs the same helpers on other data.
// World stands before Cars because the service is taken from it.
struct GarageTest : testing::Test {
    explicit GarageTest(Shared<ParamsWrapper> params = TestParams()) : World(std::move(params)) {}
    Tavren::Robot::RobotWorld World;
    ICarService& Cars = World.Get<ICarService>();

    Shared<Car> Find(const char* id) { return World.Wait(Cars.FindAsync(id)); }
    void Own(const char* id, int level, int count) {
        // Calling this again for the same id replaces that car, while a new id goes to the end.
        // Tests rely on both, some by reading Cars by position.
        World.Save(Properties::Builder(World.Player()).Car(Car::Builder().Id(id).Level(level).Count(count).Build()));
    }
};

TEST_F(GarageTest, ListsOwnedCarsBeforeLockedOnes) {
    Own("raven", 2, 1);
    EXPECT_EQ(World.Wait(Cars.ListAsync(false)).size(), 2u);
    const List<Car> all = World.Wait(Cars.ListAsync(true));
    ASSERT_EQ(all.size(), 11u);
    EXPECT_EQ(all[1]->Id, "raven");
    // A car that exists but isn't owned is found with no cards, while an id missing from the data
    // gives nothing.
    EXPECT_EQ(Find("kraken")->Count, 0);
    EXPECT_FALSE(Find("unicorn"));
}

TEST_F(GarageTest, ACarGainsALevelForCardsAndMoney) {
    // The step to level 2 takes 4 cards and 100 soft, so 3 cards are one too few and 4 are used up
    // completely.
    Own("badger", 1, 3);
    EXPECT_EQ(World.Wait(Cars.LevelUpAvailableCountAsync()), 0);
    Own("badger", 1, 4);
    const int soft = World.Player()->Collectables.Safe(CollectableType::Soft);
    EXPECT_EQ(World.Wait(Cars.LevelUpAvailableCountAsync()), 1);
    EXPECT_EQ(World.Wait(Cars.LevelUpAsync("badger"))->Level, 2);
    EXPECT_EQ(Find("badger")->Count, 0);
    EXPECT_EQ(World.Player()->Collectables.Safe(CollectableType::Soft), soft - 100);
    // Level 13 is the highest: even 100 cards offer no further step, and asking for one throws, as
    // it does for the lynx, which isn't owned.
    Own("badger", 13, 100);
    EXPECT_EQ(World.Wait(Cars.LevelUpAvailableCountAsync()), 0);
    EXPECT_THROW(World.Wait(Cars.LevelUpAsync("badger")), Engine::InvalidOperationException);
    EXPECT_THROW(World.Wait(Cars.LevelUpAsync("lynx")), Engine::InvalidOperationException);
}

// An update may take cars and levels away.
TEST_F(GarageTest, AnUnknownCarStaysInTheRecordAndStopsNobody) {
    Own("badger", 99, 3);
    Own("unicorn", 2, 7);
    World.Wait(Cars.SelectAsync("unicorn"));
    EXPECT_EQ(World.Wait(Cars.ListAsync(false)).size(), 2u);
    EXPECT_EQ(World.Wait(Cars.SelectedAsync())->Id, "fox");
    // The level is lowered to 13 only in the answer. The record keeps 99 and the unknown unicorn,
    // as the last lines check.
    EXPECT_EQ(Find("badger")->Level, 13);
    EXPECT_EQ(World.Wait(Cars.LevelUpAvailableCountAsync()), 0);
    // With the fox excluded, the badger is the only owned common car left, so no generator is
    // needed to know the result.
    EXPECT_EQ(World.Wait(Cars.CarRewardAsync(Share(CarPoolValue{.GradeType = GradeType::Common}), "fox", nullptr)),
              "badger");
    EXPECT_EQ(World.Player()->Cars[1]->Level, 99);
    EXPECT_EQ(World.Player()->Cars[2]->Count, 7);
}

TEST_F(GarageTest, RewardsNameACarOfTheGradeThatLeaguesAllow) {
    const auto draw = [&](CarPoolValue value, std::string exclude = {}) {
        std::set<std::string> drawn;
        // Collecting the results of 60 seeds and comparing whole sets shows two things: every
        // expected car can be drawn, and no other ever was.
        for (int seed = 0; seed < 60; ++seed) {
            Engine::Random generator(seed);
            drawn.insert(World.Wait(Cars.CarRewardAsync(Share(value), exclude, &generator)).value_or("none"));
        }
        return drawn;
    };
    Own("badger", 1, 1);
    using Ids = std::set<std::string>;
    EXPECT_EQ(draw({.GradeType = GradeType::Common}), (Ids{"fox", "badger"}));
    EXPECT_EQ(draw({.GradeType = GradeType::Common}, "fox"), (Ids{"badger"}));
    // NonExistent turns the choice round to common cars that the player doesn't own yet.
    EXPECT_EQ(draw({.NonExistent = true, .GradeType = GradeType::Common}), (Ids{"otter", "lynx"}));
    EXPECT_EQ(draw({.CarId = "kraken"}), (Ids{"kraken"}));
}

struct GarageOnTheRoadTest : GarageTest {
    GarageOnTheRoadTest() : GarageTest(RoadParams()) {}
};

TEST_F(GarageOnTheRoadTest, AThirdOfTheCarsIsRecommendedForATrack) {
    const Shared<Track>& track = World.Params().Races->Tracks[0];
    const auto recommended = [&] {
        std::set<std::string> ids;
        // Goes through a copy of the list, because each selection may replace the player that the
        // original belongs to.
        for (const Shared<Car>& car : List<Car>(World.Player()->Cars)) {
            World.Wait(Cars.SelectAsync(car->Id));
            if (World.Wait(Cars.VerifyRecommendedAsync(std::nullopt, track, nullptr))) ids.insert(car->Id);
        }
        return ids;
    };
    using Ids = std::set<std::string>;
    Own("otter", 1, 1);
    Own("badger", 1, 1);
    EXPECT_EQ(recommended(), (Ids{"fox"}));  // the road is mostly plain
    Own("raven", 1, 1);
    Own("lynx", 1, 1);
    // Three cars gave one recommendation and five give two, so a third of the garage isn't simply
    // cut down to a whole number.
    EXPECT_EQ(recommended(), (Ids{"fox", "raven"}));
}

TEST_F(GarageOnTheRoadTest, OfTwoEqualCarsTheOneWithTheLongerHomeRoadIsBetter) {
    Own("badger", 1, 1);
    // Plain and off-road share the first 0.75 of the road and are equally long at 0.375. With 0.35
    // plain, 0.40 is off-road and the badger leads; with 0.4 plain, only 0.35 is left and the fox
    // does.
    for (const float plain : {0.3f, 0.35f, 0.4f, 0.45f}) {
        const Shared<Track> track = Track::Builder(World.Params().Races->Tracks[0])
                                        .PlainSurfaces({{0.0f, plain}})
                                        .OffRoadSurfaces({{plain, 0.75f}})
                                        .IcySurfaces({{0.75f, 1.0f}})
                                        .RainySurfaces({})
                                        .Build();
        const std::vector<CarChance> cars = World.Wait(Cars.RankAsync(World.Player()->Cars, track, nullptr));
        // The scores have to be equal, or the order would show the better score and not the rule
        // for ties.
        EXPECT_NEAR(cars[0].ResultMetaScore, cars[1].ResultMetaScore, 0.001f);
        EXPECT_EQ(cars[0].Car->Id, plain < 0.375f ? "badger" : "fox") << plain;
    }
}

TEST_F(GarageTest, ThePilotLearnsWhatTheRouletteGives) {
    auto& pilots = World.Get<IPilotService>();
    const Shared<Pilot> before = World.Wait(pilots.CurrentAsync());
    const auto item = [](SurfaceType surface, int count) { return Share(RouletteItemContext{0, {surface, count}}); };
    const Shared<Pilot> after = World.Wait(
        pilots.UpgradeAsync({item(SurfaceType::Icy, 2), item(SurfaceType::Icy, 3), item(SurfaceType::Rainy, 1)}));
    // Items for the same surface add up, 2 + 3 = 5. The whole call counts as one upgrade, however
    // many items it brings.
    EXPECT_EQ(after->Icy, before->Icy + 5);
    EXPECT_EQ(after->Rainy, before->Rainy + 1);
    EXPECT_EQ(after->Plain, before->Plain);
    EXPECT_EQ(World.Player()->Pilot->Icy, after->Icy);
    EXPECT_EQ(World.Player()->PilotUpgradeCount, 1);
}

}
