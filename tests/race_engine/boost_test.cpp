/*
 * Drives whole races on a made-up track and checks where the car's top speed changes, and by what
 * factor. ParamsWith adds a car and a track to the game's parameters; BoostsOf runs that race
 * frame by frame and writes down a text for each stretch with a changed speed. The track is
 * off-road at 0.0-0.3, 0.5-0.6 and 0.7-1.0 and plain in between, so the expected texts can be read
 * against these ranges. The arrow test listens to the race manager instead.
 */
#include <gmock/gmock.h>

#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "support/driven_race.h"

using namespace Tavren::Models;

namespace {

// A race on a surface, another one, and so on, in a car that is at home on the first.
Shared<ParamsWrapper> ParamsWith(CarLevel::Builder car) {
    const Shared<ParamsWrapper>& game = DrivenRace::GameParams();
    // The car and the track go into copies, so the shared game parameters stay unchanged for other
    // races.
    CarsWrapper cars = *game->Cars;
    cars.Levels.push_back(car.CarId("testCar").Level(1).OffRoadFactor(0.5f).Build());
    RacesWrapper races = *game->Races;
    races.Tracks.push_back(Track::Builder()
                               .IndexedTrackId("pineHills:99")
                               .PoolId("pineHillsDay")
                               .TrackLength(1.0f)
                               .OffRoadSurfaces({{0.0f, 0.3f}, {0.5f, 0.6f}, {0.7f, 1.0f}})
                               .PlainSurfaces({{0.3f, 0.5f}, {0.6f, 0.7f}})
                               .Build());
    return ParamsWrapper::Builder(game).Cars(Share(cars)).Races(Share(races)).Build();
}

// Where the boost ran and how much faster than by itself the car could go there: "0.50-0.60 x1.30".
std::vector<std::string> BoostsOf(const CarLevel::Builder& car) {
    // Without rivals and dynamic balance, a change of MaxSpeed can be put down to the surface or
    // to the boost.
    DrivenRace race({.TrackId = "pineHills:99",
                     .CarId = "testCar",
                     .CarLevel = 1,
                     .UseDynamicBalance = false,
                     .Alone = true,
                     .Params = ParamsWith(car)});
    race.Countdown();
    const Tumble::CarMainScript& player = race.Player();
    const float ownSpeed =
        PilotCoreValuesExtensions::AsPilotSpeed(player.RaceSubject()->PilotCoreValues, SurfaceType::OffRoad);
    std::vector<std::string> boosts;
    float start = 0.0f;
    float factor = 1.0f;
    // Closes the running stretch at the car's present position. It reads start and factor by
    // reference, so it has to run before they are overwritten for the next stretch.
    const auto end = [&] {
        if (factor == 1.0f) return;
        char text[32];
        std::snprintf(text, sizeof text, "%.2f-%.2f x%.2f", double(start), double(player.CarProgress()),
                      double(factor));
        boosts.emplace_back(text);
    };
    // A limit in game time, so that a car that gets stuck fails the test instead of hanging it.
    const double latest = Engine::Time::Game() + 300.0;
    while (race.Finishers().empty()) {
        if (Engine::Time::Game() > latest) {
            ADD_FAILURE() << "The car never arrives.";
            break;
        }
        race.World.Frames();
        const float now = player.CarController->MaxSpeed / ownSpeed;
        if (std::fabs(now - factor) < 0.001f) continue;
        end();
        start = player.CarProgress();
        // Snaps to exactly 1, since end() compares with == to tell the car's own speed from a
        // changed one.
        factor = std::fabs(now - 1.0f) < 0.001f ? 1.0f : now;
        // A foreign surface gives a factor below 1, such as 0.88, and must not count as a buff.
        EXPECT_EQ(player.IsBuffActive(), factor > 1.0f);
    }
    // A stretch that lasts up to the finish has seen no further change of speed, so it is still
    // open here.
    end();
    return boosts;
}

TEST(Boosts, LastAsLongAsTheMechanicsOfTheCarSay) {
    using testing::ElementsAre;
    // The base factor of the game is 0.6.
    const auto car = [](MechanicsType mechanics) {
        return CarLevel::Builder().MechanicsType(mechanics).UseCount(2).UseDistanceFactor(0.1f);
    };
    // 1.30 is 1 + 0.6 * 0.5, the base factor times the car's off-road factor. Both uses are spent
    // by 0.60, so the third off-road stretch gets none.
    EXPECT_THAT(BoostsOf(car(MechanicsType::Simple)), ElementsAre("0.00-0.10 x1.30", "0.50-0.60 x1.30"));
    EXPECT_THAT(BoostsOf(car(MechanicsType::Simple).UseCount(0)), ElementsAre());
    EXPECT_THAT(BoostsOf(car(MechanicsType::Infinity).UseCount(0)),
                ElementsAre("0.00-0.30 x1.30", "0.50-0.60 x1.30", "0.70-1.00 x1.30"));
    // Charged on the first surface, boosted from the next one on.
    EXPECT_THAT(BoostsOf(car(MechanicsType::Charger).ChargeDistanceFactor(0.2f)),
                ElementsAre("0.50-0.60 x1.30", "0.70-1.00 x1.30"));
    // The first stretch gives 0.3 of the 0.35 needed, and the second completes the charge at 0.55.
    // The boost then waits for the next off-road stretch, at 0.70.
    EXPECT_THAT(BoostsOf(car(MechanicsType::Charger).ChargeDistanceFactor(0.35f)), ElementsAre("0.70-1.00 x1.30"));
    // The steps replace the factor 0.5 by 0.75 and then 1.0: 1 + 0.6 * 0.75 = 1.45 and 1 + 0.6 *
    // 1.0 = 1.60.
    EXPECT_THAT(BoostsOf(car(MechanicsType::Accumulator)
                             .UseCount(1)
                             .UseDistanceFactor(0.25f)
                             .AccumulateSteps({{0.1f, 0.75f}, {0.2f, 1.0f}})),
                ElementsAre("0.00-0.10 x1.30", "0.10-0.20 x1.45", "0.20-0.25 x1.60"));
}

// Twice: the second boost begins with one arrow, too.
TEST(Boosts, ShowAnArrowForEachStepOfAnAccumulator) {
    DrivenRace race({.TrackId = "pineHills:99",
                     .CarId = "testCar",
                     .CarLevel = 1,
                     .Alone = true,
                     .Params = ParamsWith(CarLevel::Builder()
                                              .MechanicsType(MechanicsType::Accumulator)
                                              .UseCount(2)
                                              .UseDistanceFactor(0.09f)
                                              .AccumulateSteps({{0.03f, 0.75f}, {0.06f, 1.0f}}))});
    std::vector<int> arrows;
    // A null sprite counts as 0 arrows, and repeats of the same count are dropped. With steps at
    // 0.03 and 0.06 of a boost 0.09 long, this gives 1, 2, 3 and then 0.
    race.Manager->BuffUpdatedArrowsListener().Subscribe([&arrows](const Engine::SpritePtr& sprite) {
        int count = 0;
        for (const int one : {1, 2, 3})
            if (sprite && sprite == Engine::Sprites::Load("race/arrows_" + std::to_string(one))) count = one;
        if (arrows.empty() || arrows.back() != count) arrows.push_back(count);
    });
    race.Finish();
    EXPECT_THAT(arrows, testing::ElementsAre(1, 2, 3, 0, 1, 2, 3, 0));
}

TEST(Boosts, ForeignSurfacesSlowACarDownForAllTheirLength) {
    // 1 + 0.6 * -0.2 = 0.88 on both plain stretches, from their first to their last point.
    EXPECT_THAT(BoostsOf(CarLevel::Builder().UseCount(0).PlainFactor(-0.2f)),
                testing::ElementsAre("0.30-0.50 x0.88", "0.60-0.70 x0.88"));
}

}
