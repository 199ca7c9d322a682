/*
 * Checks that RoadGiftsMigrateAction brings a player saved under earlier numbers up to the present
 * ones, and that it leaves a player of today as they are. ComeBack saves such a player into a
 * RobotWorld, Update applies the action, and the tests compare races, prizes or saved changes
 * before and after. The parameters are read from assets/params and the races are simulated with
 * them, so new numbers there can move the results.
 */
#include <gmock/gmock.h>

#include "data_rules/game_data.h"
#include "engine/core/json.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/dice.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/progress.h"
#include "model/race.h"
#include "robot_player/robot.h"
#include "services/boxes/boxes_service.h"
#include "services/progress/content_mending_service.h"
#include "services/progress/migrate_actions.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"

using namespace Tavren;
using namespace Tavren::Models;

namespace {

// Somebody who has played by the numbers of the version before, and comes back to the game's own.
struct EarlierPlayer : ::testing::Test {
    // The static local is read on the first call and shared by the world of each test after that,
    // so no test may change it.
    static const Shared<ParamsWrapper>& GameParams() {
        static const Shared<ParamsWrapper> params = Data::ReadGameData("assets/params").Params;
        return params;
    }

    Robot::RobotWorld World{GameParams()};

    // Cups, flags, skills and cars are set outright and not added to, so a loop can call this
    // again for its next case whatever the last update left.
    void ComeBack(int cups, float skill, int carLevel, int flags = 0) {
        Properties::Builder player(World.Player());
        player.Pilot(Pilot::Builder().Plain(skill).OffRoad(skill).Icy(skill).Rainy(skill).Build())
            .Collectables({{CollectableType::Cups, cups}, {CollectableType::Flags, flags}})
            .MaxCups(cups)
            .Unlockable(ProgressExtensions::AsDefaultUnlockable({"rank3.Soft", ResearchType::Collectable, "soft.5"}));
        for (const char* car : {"pepper", "meteor", "tank", "snowcat", "duck"})
            player.Car(Car::Builder().Id(car).Level(carLevel).Build());
        World.Save(player);
    }
    // Builds the action anew on each call. A second Update can therefore tell only from the saved
    // player that the work is done.
    void Update() {
        World.Wait(Services::RoadGiftsMigrateAction(World.Get<Lumo::IUserService>(), World.Get<Lumo::IParamsService>(),
                                                    World.Get<Services::ITracksService>())
                       .ApplyAsync());
    }
    // Of twenty races without nitro.
    int RacesAmongTheFirstThree() {
        // Kept from before the races, both to race with the same pilot throughout and to be put
        // back at the end.
        const Shared<Properties> player = World.Player();
        Robot::Robot robot(World);
        int count = 0;
        for (int race = 0; race < 20; ++race) {
            const Shared<Track> track = World.Wait(World.Get<Services::ITracksService>().CurrentTrackAsync());
            const Shared<Car> car = robot.BestCar(track);
            const Shared<RaceResult> result = World.Wait(World.Get<Services::IRaceService>().SimulateAsync(
                Share(RaceBase{.Pilot = player->Pilot, .Car = car, .Track = track})));
            count += RaceResultExtensions::AsPlayerPlace(*result) <= 3;
            World.Wait(World.Get<Services::IRaceService>().PersistAsync(result));
        }
        // Without this, what the first twenty races changed would flow into the twenty after
        // Update, and the two counts would not be of the same player.
        World.Save(Properties::Builder(player));
        return count;
    }
};

TEST_F(EarlierPlayer, RacesAsWellAsOthers) {
    for (const auto& [cups, skill, carLevel] :
         {std::tuple(7600, 1440.0f, 10), {11600, 2330.0f, 11}, {17900, 3720.0f, 11}, {49000, 6120.0f, 12}}) {
        ComeBack(cups, skill, carLevel);
        EXPECT_LE(RacesAmongTheFirstThree(), 4) << cups;
        Update();
        EXPECT_GE(RacesAmongTheFirstThree(), 10) << cups;
    }
    // A player who is already stronger than the update asks for keeps their skill: 9000 is not
    // lowered.
    ComeBack(7600, 9000.0f, 13);
    Update();
    EXPECT_EQ(World.Player()->Pilot->Plain, 9000.0f);
}

TEST_F(EarlierPlayer, GetsEveryPrizeOfTheDiceGameOnce) {
    // Flags at which the dice game used to give its prizes. The update has to leave as many prizes
    // ahead as there were: with 55 flags nine of the 14 were, from 56 to 240, and
    // IsBroughtOverInOneChange expects 45 flags for the same player.
    constexpr std::array EarlierPrizes{5, 12, 20, 30, 42, 56, 72, 90, 110, 132, 156, 182, 210, 240};
    for (int flags = 0; flags <= 250; ++flags) {
        ComeBack(1000, 100.0f, 5, flags);
        Update();
        const int left = World.Player()->Collectables.Safe(CollectableType::Flags);
        // A prize counts as ahead if it needs more flags than the player has. At exactly 56 flags
        // the one at 56 has been given, and eight are left.
        const auto isAhead = [](int than) { return [than](int prize) { return prize > than; }; };
        EXPECT_EQ(std::ranges::count_if(GameParams()->Dices->Progress, isAhead(left), &DiceProgressReward::Flags),
                  std::ranges::count_if(EarlierPrizes, isAhead(flags)))
            << flags;
        EXPECT_LE(left, flags);
    }
}

// The game may end between two changes, and the old gift is what tells these players from others.
TEST_F(EarlierPlayer, IsBroughtOverInOneChange) {
    ComeBack(17900, 3720.0f, 11, 55);
    // Starts at -1 because subscribing delivers the present player at once, which brings the count
    // to 0 before the update.
    int changes = -1;
    const Engine::Subscription counting =
        World.Get<Lumo::IUserService>().UpdateListener().Subscribe([&](const auto&) { ++changes; });
    Update();
    EXPECT_EQ(changes, 1);
    EXPECT_GT(World.Player()->Pilot->Icy, 3720.0f);
    EXPECT_EQ(World.Player()->Collectables.Safe(CollectableType::Flags), 45);
    Update();
    EXPECT_EQ(changes, 1);
    counting.Dispose();
}

// Adds nothing to the fixture but a suite name, for a player that ComeBack has not touched.
struct TodaysPlayer : EarlierPlayer {};

TEST_F(TodaysPlayer, FindsEverythingAsItWasLeft) {
    Robot::Robot robot(World);
    // 24 sittings with nine hours after each make nine days, enough for timed things such as a
    // hunt step to run out between sittings.
    for (int sitting = 0; sitting < 24; ++sitting) {
        robot.Play(5);
        World.Pass(Engine::Duration::FromHours(9));
        constexpr auto document = Engine::JsonProfile::Document;
        // Goes to JSON and back in the Document profile, so a member that gets lost in saving
        // would show up as something to mend.
        World.Save(Properties::Builder(
            Share(Engine::FromJson<Properties>(Engine::ToJson(*World.Player(), document), document))));
        const Shared<Properties> stored = World.Player();
        Update();
        World.Wait(Services::ContentMendingService(World.Get<Lumo::IUserService>(), World.Get<Lumo::IParamsService>(),
                                                   World.Get<Services::IBoxesService>(),
                                                   World.Get<Lumo::ILoggerService>())
                       .InitializeAsync());
        ASSERT_EQ(World.Player(), stored) << sitting;
    }
    // Makes sure that the loop had something to leave alone: a player without events, hunt or
    // daily deals would prove little.
    EXPECT_FALSE(World.Player()->EventsSockets.empty());
    EXPECT_FALSE(World.Player()->HuntIndex->Sockets.empty());
    EXPECT_TRUE(World.Player()->DailyIndex);
}

}
