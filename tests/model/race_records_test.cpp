/*
 * Checks what a race pays, which place a scenario ends on, how races are counted, and how a
 * sandbox description becomes a track and rivals. Rewards are compared as one line of text, so
 * type, amount and order are checked together. The sandbox test needs parameters to look things up
 * in, and CarsOnly supplies just the cars and the track it asks for.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/params.h"
#include "model/race.h"
#include "model/sandbox.h"

namespace Tavren::Models {
namespace {

// A space follows each item, the last one too, so the expected texts end with a space.
std::string Text(const CompositeCollectable& bag) {
    std::string text;
    for (const Collectable& item : bag)
        text += ToText(item) + " ";
    return text;
}

TEST(RaceRecords, PlacesPayTheirShares) {
    const RaceRank rank{.BasePrizeDumbbells = 3,
                        .BasePrizeSoft = 101,
                        .BasePrizeCups = 25,
                        .SecondPlaceRate = 0.5f,
                        .FifthPlaceRate = -0.5f,
                        .RestPlacesRate = 0.1f,
                        .CupsSecondPlaceRate = 0.8f,
                        .CupsFifthPlaceRate = -0.5f,
                        .CupsRestPlacesRate = -1.0f};
    const auto streak = Share(WinStreak{.WinStreakCount = 3, .FirstPlaceCupsMultiplier = 1.5f});
    // Captures the rank and streak by reference, so the calls below differ only in place and in
    // whether the streak counts.
    const auto paid = [&](int place, bool withWinStreak = true) {
        return Text(RaceExtensions::ResultCollectables(rank, streak, place, withWinStreak));
    };
    EXPECT_EQ(paid(1), "Cups=38 Soft=101 SimpleDumbbell=3 ");  // 37.5 goes to the even neighbour
    EXPECT_EQ(paid(1, false), "Cups=25 Soft=101 SimpleDumbbell=3 ");
    // Halves go to the even neighbour in both directions: 101 * 0.5 = 50.5 becomes 50, and 3 * 0.5
    // = 1.5 becomes 2.
    EXPECT_EQ(paid(2), "Cups=20 Soft=50 SimpleDumbbell=2 ");
    // A negative rate takes cups away, 25 * -0.5 = -12.5 giving -12, but the other two rewards
    // stop at zero.
    EXPECT_EQ(paid(5), "Cups=-12 Soft=0 SimpleDumbbell=0 ");
    // Places outside the race don't throw; they are paid at the rate for the rest.
    for (const int place : {7, 0, -1})
        EXPECT_EQ(paid(place), "Cups=-25 Soft=10 SimpleDumbbell=0 ");
    EXPECT_EQ(Text(RaceExtensions::ResultCollectables(rank, nullptr, 1, true)), "Cups=25 Soft=101 SimpleDumbbell=3 ");
}

TEST(RaceRecords, ScenarioEndsWithItsLastStep) {
    // The step with the largest first number decides, wherever it stands in the list. If two share
    // that number, as in the next check, the later one wins.
    EXPECT_EQ(RaceExtensions::AsResultPosition({.SimpleSteps = {{0.9f, 1}, {0.0f, 6}, {0.5f, 3}}}), 1);
    EXPECT_EQ(RaceExtensions::AsResultPosition({.SimpleSteps = {{0.9f, 1}, {0.9f, 2}}}), 2);
    EXPECT_THROW(RaceExtensions::AsResultPosition({}), Engine::InvalidOperationException);
}

TEST(RaceRecords, CountersCountOnlyTheirOwnRaces) {
    using namespace RaceIndexExtensions;
    // A null index counts as one with zeros, so the first race needs no special case in the
    // caller.
    const Shared<RaceIndex> first = IncrementTrackIndexSafe(nullptr, "lakeDay");
    EXPECT_EQ(Engine::ToJson(*first), R"({"base":0,"events":0,"tracks":[{"trackId":"lakeDay","raceIndex":1}]})");
    // Going back to lakeDay raises its own entry to 2 in its old position and adds no second one.
    const Shared<RaceIndex> third = IncrementTrackIndexSafe(IncrementTrackIndexSafe(first, "hillDay"), "lakeDay");
    EXPECT_EQ(third->Tracks, (std::vector<TrackRaceIndex>{{"lakeDay", 2}, {"hillDay", 1}}));
    EXPECT_EQ(IncrementBaseIndexSafe(third)->Base, 1);
    EXPECT_EQ(IncrementBaseIndexSafe(third)->Tracks, third->Tracks);
    EXPECT_EQ(IncrementEventIndexSafe(nullptr)->Events, 1);
    // The index passed in isn't changed: hillDay was added to a copy.
    EXPECT_EQ(first->Tracks.size(), 1u);
}

ParamsWrapper CarsOnly() {
    CarsWrapper cars;
    for (int level = 1; level <= 5; ++level)
        cars.Levels.push_back(CarLevel::Builder().CarId("fox").Level(level).Build());
    RacesWrapper races;
    // The sandbox asks for lakeDay without the index, so the lookup has to match this track
    // despite the :3.
    races.Tracks = {Track::Builder().IndexedTrackId("lakeDay:3").TimeOffsetMultiplier(2.0f).Build()};
    return {.Cars = Share(cars), .Races = Share(races)};
}

TEST(RaceRecords, SandboxDescriptionMakesTheRace) {
    const ParamsWrapper params = CarsOnly();
    const auto context = Share(Engine::FromJson<SandboxContext>(
        R"({"carId":"fox","trackId":"lakeDay","trackLength":0.5,"poolStrategy":"full_random",)"
        R"("offRoadSurfaces":[{"startsAt":0.0,"endsAt":1.0}],)"
        R"("rivals":[{"carId":"fox","carLevel":7},{"carId":"fox","carLevel":3,"icy":9,"coreValues":{"value":0.5}}]})"));
    // A document that doesn't mention this gives false, while a new builder starts with true.
    EXPECT_FALSE(context->FinalPlacingActive);
    EXPECT_TRUE(SandboxContext::Builder().Build()->FinalPlacingActive);
    EXPECT_EQ(context->PoolStrategy, PoolStrategy::FullRandom);

    const Shared<Track> track = SandboxContextExtensions::AsTrack(*context, params);
    // Taken from the track in the parameters, since the description doesn't give it.
    EXPECT_EQ(track->TimeOffsetMultiplier, 2.0f);
    EXPECT_EQ(track->UseDynamicBalance, false);
    EXPECT_EQ(track->OffRoadSurfaces.size(), 1u);

    const List<RaceSubject> rivals = SandboxContextExtensions::AsRivals(context, params);
    ASSERT_EQ(rivals.size(), 2u);
    // The parameters have levels 1 to 5, so the unknown level 7 falls back to 1. An unknown car,
    // as in the last check, throws instead.
    EXPECT_EQ(rivals[0]->Car->Level, 1);
    EXPECT_EQ(rivals[1]->Car->Level, 3);
    EXPECT_EQ(rivals[1]->Pilot->Icy, 9.0f);
    EXPECT_EQ(rivals[1]->PilotCoreValues.Value, 0.5f);
    // Both rivals drive a fox, so the id can't come from the car alone.
    EXPECT_NE(rivals[0]->Id, rivals[1]->Id);

    const auto unknownCar = Share(Engine::FromJson<SandboxContext>(R"({"rivals":[{"carId":"owl"}]})"));
    EXPECT_THROW(SandboxContextExtensions::AsRivals(unknownCar, params), Engine::InvalidOperationException);
}

}
}
