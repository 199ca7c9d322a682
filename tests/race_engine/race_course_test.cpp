#include <gtest/gtest.h>

#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/car_path_finder.h"
#include "support/driven_race.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

Shared<ParamsWrapper> ParamsWithStart(float startsAt, float length) {
    RacesWrapper races = *DrivenRace::GameParams()->Races;
    races.Tracks.push_back(Track::Builder()
                               .IndexedTrackId("pineHills:99")
                               .PoolId("pineHillsDay")
                               .TrackLength(length)
                               .StartsAt(startsAt)
                               .OffRoadSurfaces({{0.0f, 0.4f}})
                               .IcySurfaces({{0.4f, 1.0f}})
                               .Build());
    return ParamsWrapper::Builder(DrivenRace::GameParams()).Races(Share(races)).Build();
}

TEST(RaceCourse, MayBeginAnywhereOnTheSpline) {
    float lapTime = 0.0f;
    for (const auto& [startsAt, length] :
         {std::pair(0.0f, 1.0f), {0.5f, 1.0f}, {0.985f, 1.0f}, {0.999f, 1.0f}, {0.75f, 0.5f}}) {
        DrivenRace race({.TrackId = "pineHills:99", .CarId = "badger", .Params = ParamsWithStart(startsAt, length)});
        race.Countdown();
        // Everyone stands in front of the line, on the first surface, in the order of the grid.
        float ahead = 0.1f;
        for (const auto& car : race.Manager->CarsInRace()) {
            race.World.Frames(1);
            EXPECT_EQ(car->ThisRoadType(), SurfaceType::OffRoad) << startsAt;
            EXPECT_GT(car->CarProgress(), 0.0f) << startsAt;
            EXPECT_LT(car->CarProgress(), ahead) << startsAt;
            ahead = car->CarProgress();
        }
        const Tumble::CarMainScript& player = race.Player();
        float before = 0.0f;
        while (race.Finishers().empty()) {
            race.World.Frames();
            EXPECT_NEAR(player.CarProgress(), before, 0.01f) << startsAt;
            before = player.CarProgress();
            if (std::fabs(before - 0.4f) > 0.01f && before < 1.0f) {
                EXPECT_EQ(player.ThisRoadType(), before < 0.4f ? SurfaceType::OffRoad : SurfaceType::Icy) << startsAt;
            }
        }
        const float time = race.Finishers().front().Time;
        if (lapTime == 0.0f) lapTime = time;
        EXPECT_NEAR(time, lapTime * length, 1.5f) << startsAt;
    }
}

TEST(RaceCourse, ACarThatIsPushedBackOverTheSeamGainsNoLap) {
    DrivenRace race({.TrackId = "pineHills:99", .CarId = "badger", .Alone = true, .Params = ParamsWithStart(0.9f, 1)});
    race.Countdown();
    Tumble::CarMainScript& player = race.Player();
    const auto place = [&player](float percent) {
        player.Object().SetPosition(player.CarPathFinder->GetSampleByPercent(percent).Position);
    };
    place(0.001f);
    race.World.Frames(2);
    EXPECT_NEAR(player.CarProgress(), 0.1f, 0.01f);
    place(0.998f);
    race.World.Frames(2);
    EXPECT_NEAR(player.CarProgress(), 0.1f, 0.01f);
}

void Put(const DrivenRace& race, Tumble::CarMainScript& car, float progress) {
    const float percent = race.Track().StartsAt + progress * race.Track().TrackLength;
    car.Object().SetPosition(car.CarPathFinder->GetSampleByPercent(std::fmod(percent, 1.0f)).Position);
}

// Until the finish is near. Gives the cars by their places.
std::vector<Tumble::CarMainScript*> ReachFinish(DrivenRace& race) {
    race.Countdown();
    std::vector<Tumble::CarMainScript*> cars;
    for (const auto& car : race.Cars())
        cars.push_back(car.Pointer());
    race.World.RunUntil(
        [&] { return std::ranges::max(cars, {}, &Tumble::CarMainScript::CarProgress)->CarProgress() > 0.9f; }, 90);
    std::ranges::sort(cars, {}, &Tumble::CarMainScript::CarPlace);
    return cars;
}

TEST(RaceCourse, GivesEachPlaceOnceWhenCarsPassEachOtherOnTheLine) {
    DrivenRace race;
    const std::vector<Tumble::CarMainScript*> cars = ReachFinish(race);
    Put(race, *cars[0], 0.99f);
    Put(race, *cars[1], 0.985f);
    race.World.Frames(3);
    Put(race, *cars[1], 1.001f);
    race.Finish();
    std::string places;
    for (const DrivenCar& car : race.Finishers())
        places += std::to_string(car.Place) + race.Manager->GetPlaceSuffirx(car.Place) + " ";
    EXPECT_EQ(places, "1st 2nd 3rd 4th 5th 6th ");
    // They stand in another order behind the line.
    EXPECT_EQ(cars[1]->CarPlace, 0);
    EXPECT_EQ(cars[0]->CarPlace, 1);
}

// Whoever is ahead, wherever they have started.
TEST(RaceCourse, KeepsTheOrderOfCarsThatArriveTogether) {
    for (const std::size_t ahead : {0u, 1u}) {
        DrivenRace race;
        const std::vector<Tumble::CarMainScript*> cars = ReachFinish(race);
        Tumble::CarMainScript &first = *cars[ahead], &second = *cars[1 - ahead];
        Put(race, first, 0.99f);
        Put(race, second, 0.985f);
        race.World.Frames(3);
        Put(race, first, 1.002f);
        Put(race, second, 1.001f);
        race.World.Frames(3);
        ASSERT_EQ(race.Finishers().size(), 2u);
        EXPECT_LT(race.Finishers().front().Time, race.Finishers().back().Time);  // though it was the same step
        EXPECT_EQ(first.CarPlace, 0);
        EXPECT_EQ(second.CarPlace, 1);
    }
}

TEST(RaceCourse, AnEndlessRaceNeverEnds) {
    DrivenRace race({.Alone = true});
    race.Manager->EndlessRace = true;
    race.Countdown();
    race.World.RunUntil([&race] { return race.Player().CarProgress() > 2.1f; }, 120);
    EXPECT_TRUE(race.Finishers().empty());
}

// Nitro, a pause and the end of it all, at every time of a race.
TEST(RaceCourse, CanBeHeldAndLeftAtAnyTime) {
    const struct {
        const char* Phase;
        float Progress;  // of the player, or less than 0: seconds after the start of the set-up
    } phases[] = {{"set-up", -0.001f}, {"countdown", -1.5f}, {"start", 0.02f},
                  {"race", 0.5f},      {"finish", 0.99f},    {"behind the finish", 1.005f}};
    for (const auto& [phase, progress] : phases) {
        SCOPED_TRACE(phase);
        DrivenRace race;
        if (progress < 0.0f)
            race.World.Seconds(-progress);
        else
            race.World.RunUntil([&, until = progress] { return race.Player().CarProgress() >= until; }, 90);

        race.Manager->StartPlayerNitro(false);
        race.World.Seconds(0.5);
        Time::SetScale(0.0f);
        const float place = race.Player().CarProgress();
        const bool hadStarted = race.Start.IsFinished();
        race.World.Seconds(5);
        EXPECT_EQ(race.Player().CarProgress(), place);
        EXPECT_EQ(race.Start.IsFinished(), hadStarted);
        Time::SetScale(1.0f);
        race.World.Seconds(0.1);
        race.Manager->StopPlayerNitro();

        race.Manager->StopRace();
        const std::size_t finishers = race.Finishers().size();
        race.World.Seconds(4);
        EXPECT_FALSE(race.Manager->Initialzed());
        EXPECT_EQ(race.Manager->GetPlayerCar(), nullptr);
        EXPECT_TRUE(FindEverywhere<Tumble::CarMainScript>(true).empty());
        EXPECT_EQ(race.Finishers().size(), finishers);
        EXPECT_TRUE(race.Start.IsFinished());
        race.Manager->StopRace();
        race.Manager->StartPlayerNitro(true);
    }
}

TEST(RaceCourse, NitroHelpsThePlayerAndLessTowardsTheFinish) {
    DrivenRace race({.UseDynamicBalance = false, .Alone = true});
    race.Countdown();
    Tumble::CarMainScript& player = race.Player();
    const auto gainAt = [&](float progress, bool isSuper) {
        race.World.RunUntil([&] { return player.CarProgress() >= progress; }, 90);
        race.Manager->StartPlayerNitro(isSuper);
        race.Manager->StartPlayerNitro(!isSuper);  // it is held already
        race.World.Seconds(1);
        const float gain =
            player.CarController->ThisSpeed() - player.CarController->MaxSpeed * player.CarController->Path_SpeedMult;
        race.Manager->StopPlayerNitro();
        race.World.Seconds(1);
        EXPECT_FALSE(player.CarController->IsUsingNitro());
        return gain;
    };
    EXPECT_NEAR(gainAt(0.1f, false), 1.5f * 0.92f, 0.05f);
    EXPECT_NEAR(gainAt(0.25f, true), 2.0f * 0.8f, 0.05f);
    EXPECT_NEAR(gainAt(0.75f, false), 1.5f * 0.4f, 0.05f);
    // Whoever still holds it at the finish lets go there.
    race.World.RunUntil([&] { return player.CarProgress() >= 0.98f; }, 90);
    race.Manager->StartPlayerNitro(false);
    race.World.RunUntil([&] { return !race.Finishers().empty(); }, 10);
    EXPECT_FALSE(player.CarController->NitroInput);
}

TEST(RaceCourse, FinalPlacingBringsThePlayerWhereTheScenarioWants) {
    int asPlanned = 0;
    constexpr int Races = 12;
    for (int i = 0; i < Races; ++i) {
        DrivenRace race({.CarId = i % 2 ? "badger" : "pepper",
                         .CarLevel = 1 + i % 4,
                         .Skill = 6.0f + float(i % 5) * 8.0f,
                         .RaceIndex = i,
                         .FinalPlacing = true});
        race.Finish();
        for (const DrivenCar& car : race.Finishers())
            asPlanned += car.IsPlayer && car.Place == car.PlannedPlace;
    }
    EXPECT_GE(asPlanned, Races - 2);
}

}
