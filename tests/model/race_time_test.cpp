/*
 * Checks how a race time comes about. Surfaces cuts the spans of a track into slices according to
 * the car's boost, Cars turns those slices and the pilot's values into a track time and check
 * points, and Scores rates the same slices. RoadData adds the mean speed that a road allows on a
 * stretch. Positions are fractions of a whole, not distances. Most results are worked out from
 * small inputs, but the last test pins exact floats, so even a harmless reordering of the
 * arithmetic can make it fail.
 */
#include <gtest/gtest.h>

#include "engine/core/format.h"
#include "model/road_data_table.h"
#include "model/scores.h"

namespace Tavren::Models {
namespace {

// A stretch of one surface, with both ends given as fractions of the track.
struct Span {
    SurfaceType Type;
    float StartsAt;
    float EndsAt;
};

Shared<Track> TrackOf(std::initializer_list<Span> spans) {
    Track track{.IndexedTrackId = "nowhere", .TrackLength = 1.0f};
    for (const Span& span : spans) {
        // The choice yields a reference to one of the track's own lists, so the push below changes
        // the track and not a copy. A type that isn't named here lands in the rainy list.
        std::vector<TrackSurface>& surfaces = span.Type == SurfaceType::Plain     ? track.PlainSurfaces
                                              : span.Type == SurfaceType::OffRoad ? track.OffRoadSurfaces
                                              : span.Type == SurfaceType::Icy     ? track.IcySurfaces
                                                                                  : track.RainySurfaces;
        surfaces.push_back({span.StartsAt, span.EndsAt});
    }
    return Share(track);
}

// Two decimals at most hide the rounding noise of float sums, so slices can be compared as text.
std::string Text(const std::vector<SurfaceTime>& slices) {
    std::string text;
    for (const SurfaceTime& slice : slices)
        text += Engine::Format("{0:0.##}-{1:0.##}:{2:0.##} ", slice.StartsAt, slice.EndsAt, slice.SurfaceFactor);
    return text;
}

TEST(RaceTime, BoostsCutSpansIntoSlices) {
    using enum SurfaceType;
    using enum MechanicsType;
    const Shared<Track> lap = TrackOf({{Plain, 0, 1}});
    // Out of order on purpose: the slices must come out sorted by their start.
    const Shared<Track> thirds = TrackOf({{Plain, 0.6f, 1}, {Plain, 0, 0.3f}, {Plain, 0.3f, 0.6f}});
    // A use covers one span at most, so two uses with a distance of 1 boost two thirds and leave
    // the last. A rest of 0.01 is too short to stand alone: 0.29 of boost fills the span up to
    // 0.3. A charger spends its first spans gathering distance: with 0.2 needed, the first third
    // charges and the second is boosted. In the last case the first span leaves its use unspent,
    // and the second applies it, which puts the cut at 0.05 + 0.04 = 0.09.
    const struct {
        const char* What;
        CarLevel Level;
        Shared<Track> Raced;
        // Written as start-end:factor, where the factor is what the surface adds to the speed or
        // takes from it.
        const char* Slices;
    } cases[] = {
        {"the boost ends",
         {.MechanicsType = Simple, .UseCount = 1, .UseDistanceFactor = 0.2f},
         lap,
         "0-0.2:0.5 0.2-1:0 "},
        {"uses run out",
         {.MechanicsType = Simple, .UseCount = 2, .UseDistanceFactor = 1},
         thirds,
         "0-0.3:0.5 0.3-0.6:0.5 0.6-1:0 "},
        {"a short rest belongs to the boost",
         {.MechanicsType = Simple, .UseCount = 1, .UseDistanceFactor = 0.29f},
         thirds,
         "0-0.3:0.5 0.3-0.6:0 0.6-1:0 "},
        {"a short span belongs to the one before",
         {.MechanicsType = Infinity},
         TrackOf({{Plain, 0, 0.5f}, {Icy, 0.5f, 0.51f}, {Plain, 0.51f, 1}}),
         "0-0.51:0.5 0.51-1:0.5 "},
        {"gaps are closed",
         {.MechanicsType = Infinity},
         TrackOf({{Plain, 0, 0.4f}, {Icy, 0.5f, 0.9f}}),
         "0-0.5:0.5 0.5-1:-0.2 "},
        {"charged by the spans before",
         {.MechanicsType = Charger, .UseCount = 1, .UseDistanceFactor = 1, .ChargeDistanceFactor = 0.2f},
         thirds,
         "0-0.3:0 0.3-0.6:0.5 0.6-1:0 "},
        {"needs no charge",
         {.MechanicsType = Charger, .UseCount = 1, .UseDistanceFactor = 1},
         thirds,
         "0-0.3:0.5 0.3-0.6:0 0.6-1:0 "},
        {"bad surfaces neither charge nor spend",
         {.MechanicsType = Charger, .UseCount = 1, .UseDistanceFactor = 1, .ChargeDistanceFactor = 0.2f},
         TrackOf({{Icy, 0, 0.5f}, {Plain, 0.5f, 0.8f}, {Plain, 0.8f, 1}}),
         "0-0.5:0 0.5-0.8:0 0.8-1:0.5 "},
        {"builds up",
         {.MechanicsType = Accumulator, .UseCount = 1, .UseDistanceFactor = 0.3f, .AccumulateSteps = {{0.1f, 0.8f}}},
         lap,
         "0-0.1:0.5 0.1-0.3:0.8 0.3-1:0 "},
        {"has nothing to build up",
         {.MechanicsType = Accumulator, .UseCount = 1, .UseDistanceFactor = 0.99f},
         lap,
         "0-1:0.5 "},
        {"is cut into nothing, and not spent",
         {.MechanicsType = Accumulator, .UseCount = 1, .UseDistanceFactor = 0.04f, .AccumulateSteps = {{0.02f, 0.8f}}},
         TrackOf({{Plain, 0, 0.05f}, {Plain, 0.05f, 1}}),
         "0-0.09:0 0.09-1:0 "},
    };
    for (const auto& [what, source, track, slices] : cases) {
        // The cases are const, so the shared factors go into a copy. Plain helps this car and ice
        // hinders it, which is what makes ice the bad surface in the cases.
        CarLevel level = source;
        level.PlainFactor = 0.5f;
        level.IcyFactor = -0.2f;
        // With a grid offset of zero the base and the result slices must be equal, so both are
        // compared with the same text.
        const Surfaces surfaces(level, *track, 2.0f, 0.0f);
        EXPECT_EQ(Text(surfaces.BaseTimes()), slices) << what;
        EXPECT_EQ(Text(surfaces.ResultTimes()), slices) << what;
        // The ratio given to the constructor is handed on to the slice.
        EXPECT_EQ(surfaces.ResultTimes().front().BuffRatio, 2.0f);
    }
    // A track without a single span can't be cut into slices.
    EXPECT_THROW(Surfaces({}, Track(), 1.0f, 0.0f), Engine::ArgumentException);
}

TEST(RaceTime, TheGridShortensTheFirstSpan) {
    const CarLevel level{.MechanicsType = MechanicsType::Infinity};
    const Shared<Track> track = TrackOf({{SurfaceType::Plain, 0, 0.3f}, {SurfaceType::Icy, 0.3f, 1}});
    // The offset of 0.02 moves only the start of the result slices; the base slices still begin at
    // zero.
    const Surfaces surfaces(level, *track, 1.0f, 0.02f);
    EXPECT_EQ(Text(surfaces.BaseTimes()), "0-0.3:0 0.3-1:0 ");
    EXPECT_EQ(Text(surfaces.ResultTimes()), "0.02-0.3:0 0.3-1:0 ");
    // The default time covers the span from 0, not just the 0.28 that is left.
    EXPECT_FLOAT_EQ(surfaces.ResultTimes()[0].DefaultTime(), 0.3f);
    // An offset of 0.29 leaves 0.01 of the first span. That is too short to keep, so the slice is
    // dropped and the next one comes first.
    EXPECT_EQ(Text(Surfaces(level, *track, 1.0f, 0.29f).ResultTimes()), "0.3-1:0 ");
}

// Worked out by hand: 0.2 of the lap at one and a half times the speed.
TEST(RaceTime, ACarsRace) {
    const CarLevel level{.Id = "fox",
                         .Level = 1,
                         .MechanicsType = MechanicsType::Simple,
                         .UseCount = 1,
                         .UseDistanceFactor = 0.2f,
                         .PlainFactor = 0.5f};
    const Shared<Track> track = TrackOf({{SurfaceType::Plain, 0, 1}});
    const auto surfaces = std::make_shared<const Surfaces>(level, *track, 1.0f, 0.0f);
    // The lap takes 0.2 / 1.5 + 0.8 = 0.9333 of the normal time. The saving of 0.06667 is rounded
    // to four places, which is why the expected number isn't 1/15.
    EXPECT_FLOAT_EQ(Cars(surfaces).BaseFactor(), 0.0667f);
    // Without a pilot and a track there is no time: the total is zero, and asking for check points
    // throws.
    EXPECT_EQ(Cars(surfaces).TrackTime(), 0.0f);
    EXPECT_THROW(Cars(surfaces).AsCheckPointsTime(), Engine::InvalidOperationException);

    const Cars car(surfaces, PilotCoreValues{1.0f}, track);
    EXPECT_NEAR(car.TrackTime(), 31.7662f, 0.0005f);
    const std::vector<CheckPoint> points = car.AsCheckPointsTime();
    EXPECT_EQ(points.size(), 20);
    EXPECT_TRUE(std::ranges::is_sorted(points, {}, &CheckPoint::Time));
    EXPECT_EQ(points.back().Percent, 1.0f);
    // The check points add up their times step by step, so the last one is only close to the track
    // time.
    EXPECT_NEAR(points.back().Time, car.TrackTime(), 0.001f);

    const Pilot pilot{.Plain = 40.0f};
    const Base base{.BaselineMetaScore = 100, .MetaScoreByLevel = {20}};
    EXPECT_FLOAT_EQ(Scores(*surfaces, pilot, level, base).ResultMetaScore(), 43.0f);
    EXPECT_EQ(Scores(*surfaces, pilot, level, base).BaseMetaScore(), 10.0f);
    // The list of scores has one entry, for level 1. These are the levels just below and just
    // above it.
    for (const int unknown : {0, 2}) {
        const Shared<CarLevel> other = CarLevel::Builder(level).Level(unknown).Build();
        EXPECT_THROW(Scores(*surfaces, pilot, *other, base), Engine::ArgumentException);
    }
}

TEST(RaceTime, CheckPointsStandAtEveryStepBehindTheAcceleration) {
    const SurfaceTime slice{.StartsAt = 0.1f, .EndsAt = 0.3f, .PreviousSpeed = 1.0f};
    // The list and the time are both passed on and extended, so that slices can be added one after
    // another.
    std::vector<CheckPoint> points;
    float time = 5.0f;
    slice.AppendCheckPoints(points, time, 0.05f, {.PilotSpeed = 6.0f, .SplineLen = 240.0f});
    // An assertion that stops the test, because the loop below reads four points.
    ASSERT_EQ(points.size(), 4);
    for (std::size_t i = 0; i < 4; ++i) {
        // The start of the slice gets no point: the first stands one step further, at 0.15, and
        // the last at the end, 0.3.
        EXPECT_FLOAT_EQ(points[i].Percent, 0.15f + 0.05f * float(i));
        EXPECT_FLOAT_EQ(points[i].Time, 7.0f + 2.0f * float(i));  // 12 units of the road take 2 seconds
    }
    EXPECT_EQ(time, points.back().Time);
}

TEST(RaceTime, RoadsHoldCarsBack) {
    // Speeds are interpolated between neighbouring points. From 0.25 to 0.35 the speed falls from
    // 0.95 to 0.85, a mean of 0.9. A track of 0.2 starting at 0.9 runs over the end of the spline
    // and rises from 0.85 to 0.95, again 0.9. For the near lap, the full mean of 0.9 loses the
    // part up to 0.1: (0.9 - 0.0925) / 0.9 = 0.897222. The short stretch gets a fixed 0.75,
    // although the road allows about 0.9 there.
    const RoadData road({{0.2f, 1.0f}, {0.4f, 0.8f}, {0.6f, 1.0f}, {0.8f, 0.8f}}, 240.0f);
    const struct {
        float Start, End, TrackLen, TrackStart, Speed;
    } cases[] = {
        {0.25f, 0.35f, 1.0f, 0.0f, 0.9f},     // between two points
        {0.0f, 1.0f, 0.2f, 0.9f, 0.9f},       // across the end of the spline
        {0.1f, 1.0f, 1.0f, 0.0f, 0.897222f},  // nearly a lap
        {0.3f, 0.3005f, 1.0f, 0.0f, 0.75f},   // too short to measure
        {0.0f, 1.0f, 0.0f, 0.0f, 1.0f},       // no track
    };
    for (const auto& one : cases)
        EXPECT_NEAR(road.GetSegmentAvgSpeed(one.Start, one.End, one.TrackLen, one.TrackStart), one.Speed, 1e-5f)
            << one.Start << " to " << one.End;
    // A road with a single point has that speed everywhere.
    EXPECT_EQ(RoadData({{0.0f, 0.9f}}, 150.0f).GetSegmentAvgSpeed(0.1f, 0.2f, 1.0f, 0.0f), 0.9f);

    // The index after the colon doesn't keep the road from being found, but the case of the
    // letters counts: greenvalley has none.
    const RoadData* valley = RoadDataByTrack::GetRoadData(Track{.IndexedTrackId = "greenValleyNight2:4"});
    ASSERT_TRUE(valley);
    EXPECT_EQ(valley->SplineLenght(), 239.3907f);
    EXPECT_EQ(valley->SpeedPoints()[1].GoodSpeedMult, 0.9997898f);
    EXPECT_FALSE(RoadDataByTrack::GetRoadData("greenvalley"));
}

// Also where a stretch ends on a speed point, and rounding puts one of them on the wrong side of the other.
TEST(RaceTime, EveryStretchOfEveryRoadHasItsMeanSpeed) {
    constexpr int Stretches = 20;
    constexpr int Parts = 50;
    for (const RoadDataRow& row : RoadDataRows()) {
        const RoadData& road = *RoadDataByTrack::GetRoadData(row.BaseTrackId);
        for (int i = 0; i < Stretches; ++i) {
            // Ends are counted in whole thousandths and scaled only here, so neighbouring
            // stretches meet at exactly the same float.
            const auto speed = [&](int from, int to) {
                constexpr float Step = 1.0f / float(Stretches * Parts);
                return road.GetSegmentAvgSpeed(float(from) * Step, float(to) * Step, 1.0f, 0.0f);
            };
            float sum = 0.0f;
            // Ten pieces of 0.005 make up a stretch of 0.05. Single parts of 0.001 aren't used;
            // the sum is weighted by 5 / 50, which is the mean of the ten.
            for (int part = 0; part < Parts; part += 5)
                sum += speed(i * Parts + part, i * Parts + part + 5);
            EXPECT_NEAR(speed(i * Parts, (i + 1) * Parts), sum * 5.0f / float(Parts), 0.02f)
                << row.BaseTrackId << " from " << float(i) / float(Stretches);
        }
    }
}

// Races are planned from these numbers and replayed from their seeds: to the last bit the same on every machine.
TEST(RaceTime, IsTheSameEverywhere) {
    using enum SurfaceType;
    // The uneven numbers bring many branches into one result: three surfaces, two uses, two
    // build-up steps and a grid offset.
    const CarLevel level{.Id = "fox",
                         .Level = 2,
                         .MechanicsType = MechanicsType::Accumulator,
                         .UseCount = 2,
                         .UseDistanceFactor = 0.23f,
                         .AccumulateSteps = {{0.07f, 0.37f}, {0.13f, 0.41f}},
                         .PlainFactor = 0.31f,
                         .OffRoadFactor = 0.17f};
    // The track starts at 0.43 and is 0.87 long, so it runs past the end of the spline, to 1.3.
    const Shared<Track> track = Track::Builder(TrackOf({{Plain, 0, 0.37f}, {OffRoad, 0.37f, 0.71f}, {Rainy, 0.71f, 1}}))
                                    .TrackLength(0.87f)
                                    .StartsAt(0.43f)
                                    .Build();
    // Passed in directly, so changes to the table of roads can't move the numbers below.
    const RoadData road({{0.11f, 0.93f}, {0.29f, 0.81f}, {0.53f, 1.0f}, {0.77f, 0.75f}, {0.97f, 0.99f}}, 241.3f);
    const auto surfaces = std::make_shared<const Surfaces>(level, *track, 1.3f, 0.017f);
    const Pilot pilot{.Plain = 33.3f, .OffRoad = 21.7f, .Icy = 10.1f, .Rainy = 7.9f};
    const Base base{.CoreFactor = 71.0f, .CoreShiftFactor = 1.7f, .BaselineMetaScore = 13, .MetaScoreByLevel = {7, 19}};
    const Cars car(surfaces, PilotExtensions::AsPilotCoreValues(pilot, base), track, &road);
    const std::vector<CheckPoint> points = car.AsCheckPointsTime();
    // EXPECT_EQ compares floats without tolerance, unlike EXPECT_FLOAT_EQ. Regrouping a sum, or
    // fusing a multiplication with an addition, can change the last bit and fail here.
    EXPECT_EQ(car.BaseFactor(), 0.1173f);
    EXPECT_EQ(car.TrackTime(), 31.2338333f);
    EXPECT_EQ(points.at(7).Time, 14.5791845f);
    EXPECT_EQ(points.back().Time, 31.2665539f);
    EXPECT_EQ(Scores(*surfaces, pilot, level, base).ResultMetaScore(), 23.2700005f);
}

}
}
