/*
 * Checks the arithmetic and look-ups on cars, pilots, tracks and handling cards with small records
 * built in place. Most cases sit on a boundary: equal strengths, a value exactly on a threshold, a
 * rounding half, or a missing row. The records hold plain data, and the helpers beside them derive
 * orders, classes, sums and ids from it, throwing where no answer exists.
 */
#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "model/car.h"
#include "model/cards.h"
#include "model/pilot.h"

namespace Tavren::Models {
namespace {

TEST(CarRecords, SurfacesAreOrderedByStrength) {
    // Writes the main surface, a colon and then the surfaces from strongest to weakest, so one
    // comparison covers both helpers.
    const auto order = [](const CarLevel& level) {
        std::string text = Engine::EnumText(CarExtensions::AsMainSurface(level)) + ":";
        for (const Surface& surface : CarExtensions::AsSurfaces(level))
            text += " " + Engine::EnumText(surface.Type);
        return text;
    };
    // Equal strengths fall back on a fixed order of Plain, OffRoad, Rainy, Icy. Rainy therefore
    // comes before Icy at 0.5 each, although the record names Icy first.
    EXPECT_EQ(order({.PlainFactor = 1, .OffRoadFactor = 1, .IcyFactor = 0.5f, .RainyFactor = 0.5f}),
              "Plain: Plain OffRoad Rainy Icy");
    EXPECT_EQ(order({.PlainFactor = 0.8f, .OffRoadFactor = 0.8f, .IcyFactor = 0.9f, .RainyFactor = 0.8f}),
              "Icy: Icy Plain OffRoad Rainy");
    EXPECT_THROW(CarExtensions::AsSurfaceFactor({}, SurfaceType::Any), Engine::ArgumentException);
}

TEST(CarRecords, BoostsAreClassedByTheirLength) {
    // Each factor is the lowest distance of its class and belongs to it: 0.4 is Long, 0.39 is
    // still Medium, and 0.05 lies under the first one and is None.
    const Base base{.UseTimeVeryShortFactor = 0.1f,
                    .UseTimeShortFactor = 0.2f,
                    .UseTimeMediumFactor = 0.3f,
                    .UseTimeLongFactor = 0.4f,
                    .UseTimeVeryLongFactor = 0.5f};
    for (const auto& [factor, type] : {std::pair(0.05f, DistanceType::None),
                                       {0.1f, DistanceType::VeryShort},
                                       {0.2f, DistanceType::Short},
                                       {0.39f, DistanceType::Medium},
                                       {0.4f, DistanceType::Long},
                                       {0.5f, DistanceType::VeryLong}})
        EXPECT_EQ(CarExtensions::AsDistanceType({.UseDistanceFactor = factor}, base), type) << factor;
    // An accumulator counts as VeryLong with no distance given, so the mechanics are looked at and
    // not just the distance.
    EXPECT_EQ(CarExtensions::AsDistanceType({.MechanicsType = MechanicsType::Accumulator}, base),
              DistanceType::VeryLong);
}

TEST(CarRecords, AccumulatorsTellHowFarTheyAre) {
    // Each step is a starting progress and a factor. At 0.3 the first step is already reached,
    // giving 1.2 * 2.0 = 2.4, and at 0.7 the second gives 1.5 * 2.0 = 3.0. The number in front is
    // one more than the steps reached, but 0 when the level has no steps.
    const CarLevel level{.AccumulateSteps = {{0.3f, 1.2f}, {0.6f, 1.5f}}};
    const auto at = [&](float progress) { return CarExtensions::AccumulateInfo(level, progress, 2.0f, 1.0f); };
    EXPECT_EQ(at(0.1f), std::pair(1, 1.0f));
    EXPECT_EQ(at(0.3f), std::pair(2, 2.4f));
    EXPECT_EQ(at(0.7f), std::pair(3, 3.0f));
    EXPECT_EQ(CarExtensions::AccumulateInfo({}, 0.7f, 2.0f, 1.0f), std::pair(0, 1.0f));
}

TEST(CarRecords, LevelsAreFoundByCar) {
    const auto row = [](const char* id, int level) { return CarLevel::Builder().CarId(id).Level(level).Build(); };
    // The rows are unsorted and the owl has the highest level, so a search that forgot to compare
    // the car would return 9 instead of 7.
    const List<CarLevel> levels{row("fox", 2), row("owl", 9), row("fox", 1), row("fox", 7)};
    EXPECT_EQ(CarExtensions::Max(levels, "fox"), 7);
    EXPECT_EQ(CarExtensions::Min(levels, "fox"), 1);
    EXPECT_EQ(CarExtensions::FindLevel(levels, "fox", 7), levels[3]);
    EXPECT_EQ(CarExtensions::FindAnyLevel(levels, "fox"), levels[0]);
    EXPECT_FALSE(CarExtensions::HasLevel(levels, "owl", 1));
    // A car without rows is an error here, not level 0.
    EXPECT_THROW(CarExtensions::Max(levels, "elk"), Engine::InvalidOperationException);
    EXPECT_TRUE(CompositeCollectable().Enough(CarExtensions::Cost(*levels[0])));
    // The name is padded with blanks to ten characters inside the colour tag.
    EXPECT_EQ(CarExtensions::AsGradeStr({.GradeType = GradeType::Rare}), "<color=cyan>Rare      </color>");
}

TEST(PilotRecords, SkillsAddUp) {
    EXPECT_EQ((Pilot{.Plain = 1.5f, .OffRoad = 1.0f}).DisplayMetaScore(), 2);  // halves go to the even neighbour
    // The sum of 3.5 goes up to 4 while 2.5 above goes down to 2, which neither rounding up nor
    // rounding down would give.
    EXPECT_EQ((Pilot{.Plain = 1.5f, .OffRoad = 1.0f, .Icy = 1.0f}).DisplayMetaScore(), 4);

    const Pilot pilot{.Plain = 40.0f, .OffRoad = 20.0f, .Icy = 10.0f, .Rainy = 30.0f};
    // The plain average of the four skills: (40 + 20 + 10 + 30) / 4.
    EXPECT_EQ(PilotExtensions::BaseMetaScore(pilot), 25.0f);
    const Track track{.PlainSurfaces = {{0.0f, 0.5f}}, .IcySurfaces = {{0.5f, 1.0f}}};
    // Each skill is weighted by the share of the track its surface covers: 40 * 0.5 + 10 * 0.5 =
    // 25.
    EXPECT_EQ(PilotExtensions::AsBaseMetaScoreOnTrack(pilot, track), 25.0f);
    EXPECT_EQ(PilotExtensions::AsPilotCoreValue(pilot, {.CoreFactor = 25.0f, .CoreShiftFactor = 2.0f}), 1.0f);
    EXPECT_EQ(PilotExtensions::AsPilotCoreValue(pilot, {.CoreFactor = -5.0f, .CoreShiftFactor = 2.0f}), 2.0f);
    EXPECT_FLOAT_EQ(PilotCoreValuesExtensions::AsPilotSpeed({2.0f}, SurfaceType::Icy), 8.3f);
    EXPECT_THROW(PilotExtensions::SurfaceMetaScore(pilot, SurfaceType::Any), Engine::ArgumentException);

    // The tolerance itself is excluded: a difference of exactly 0.5 is unequal, 0.25 is equal.
    // These numbers have exact binary forms, so no rounding blurs the boundary.
    EXPECT_FALSE(PilotExtensions::EqualsSurfaces({.Plain = 1.0f}, {.Plain = 1.5f}, 0.5));
    EXPECT_TRUE(PilotExtensions::EqualsSurfaces({.Plain = 1.0f}, {.Plain = 1.25f}, 0.5));
}

TEST(TrackRecords, IdsNameLayoutAndRace) {
    // The text holds the track id, the race index and the number of races after which it repeats,
    // split by colons, with blanks around them ignored. A third part that is no number counts as
    // absent, whereas a second part that is no number throws.
    const Track third{.IndexedTrackId = " lakeSunset2.replica12 : 3 :x"};
    EXPECT_EQ(third.TrackId(), "lakeSunset2.replica12");
    EXPECT_EQ(third.RequiredRaceIndex(), 3);
    EXPECT_EQ(TrackExtensions::AsBaseTrackId(third), "lake");
    EXPECT_EQ(TrackExtensions::NonReplicatedId(third.TrackId()), "lakeSunset2");
    // A replica suffix is removed when a number follows it; without one it stays part of the id.
    EXPECT_EQ(TrackExtensions::NonReplicatedId("lake.replica"), "lake.replica");
    EXPECT_EQ((Track{.IndexedTrackId = "lake"}).RequiredRaceIndex(), std::nullopt);
    EXPECT_EQ(third.RepeatsAfter(), std::nullopt);
    EXPECT_EQ((Track{.IndexedTrackId = "lake:3:5"}).RepeatsAfter(), 5);
    EXPECT_THROW((Track{.IndexedTrackId = "lake:x"}).RequiredRaceIndex(), Engine::FormatException);
    EXPECT_TRUE(TrackExtensions::DynamicSurfaces({}));
    // The second stretch ends before it starts and adds nothing. Taken as -0.25 it would have
    // cancelled the first and given 0.
    EXPECT_EQ(TrackSurfaceExtensions::AsLengthSafe({{0.25f, 0.5f}, {0.75f, 0.5f}}), 0.25f);
}

TEST(TrackRecords, CarsStandAheadOfTheStartLine) {
    const Track half{.IndexedTrackId = "nowhere", .TrackLength = 0.5f};
    EXPECT_FLOAT_EQ(RoadCarsOffsets::GetStartOffsetPercent(1, 6, false, half), 4.5f / 240.0f);
    EXPECT_FLOAT_EQ(RoadCarsOffsets::GetStartOffsetPercent(6, 6, false, half), 1.0f / 240.0f);
    EXPECT_FLOAT_EQ(RoadCarsOffsets::GetStartOffsetPercent(1, 2, true, half), 1.0f / 240.0f);
    // Divides the offset by the track's length: 1/240 on a track of length 0.5 becomes 2/240.
    EXPECT_FLOAT_EQ(RoadCarsOffsets::GetStartOffsetTrackPercent(6, 6, false, half), 2.0f / 240.0f);
}

TEST(HandlingCards, AreShuffledWithOneDrawForEach) {
    List<Card> cards;
    for (const CardType type : {CardType::Base1, CardType::Base2, CardType::Base3, CardType::Base4})
        cards.push_back(Share(Card{.Type = type}));
    const CardSet set(cards);
    Engine::Random random(17);
    // A second generator with the same seed makes four draws of its own. If the next number of
    // both agrees, the shuffle used one draw for each of its four cards, so later draws from a
    // shared generator keep their place.
    Engine::Random counter(17);
    const Shared<CardSet> shuffled = set.Shuffle(random);
    for (int i = 0; i < 4; ++i)
        counter.Next();
    EXPECT_EQ(random.Next(), counter.Next());
    EXPECT_TRUE(std::ranges::is_permutation(shuffled->Cards(), cards));
    // Shuffle returns a new set and leaves the one it was called on in its old order.
    EXPECT_EQ(set.Cards(), cards);
}

}
}
