/*
 * Checks the arithmetic of places along a lap, where a percent of 1 meets 0 again. Surfaces are
 * stretched between a start and a finish, speeds and offsets are interpolated between points, and
 * limits are walked segment by segment; each has cases on both sides of the seam. Most values are
 * parsed from short texts, as in the templates. The last two tests need a world, because they
 * project a car onto a spline and reverse a track.
 */
#include <gmock/gmock.h>

#include "engine/core/error.h"
#include "engine/core/format.h"
#include "race_engine/tracks/road_parts.h"
#include "race_engine/tracks/track_elements.h"
#include "support/test_world.h"

using namespace Tavren::Services;
using Tavren::Models::SurfaceType;
using Tavren::Models::Track;

namespace {

// "Plain 0.25-0.75"
std::vector<std::string> Texts(const RoadPartInfos& parts) {
    std::vector<std::string> texts;
    for (const auto& part : parts) {
        char numbers[32];
        // The %.4g format drops trailing zeros and hides rounding noise past four digits, so
        // results can be compared as text.
        std::snprintf(numbers, sizeof numbers, " %.4g-%.4g", double(part->RoadStartPercent),
                      double(part->RoadEndPercent));
        texts.push_back(Engine::EnumText(part->RoadType) + numbers);
    }
    return texts;
}

TEST(RoadParts, LieOnTheSplineBetweenStartAndFinish) {
    // The later surface is given first on purpose: the parts have to come out sorted by their
    // start.
    const auto track = Track::Builder().OffRoadSurfaces({{0.5f, 1.0f}}).PlainSurfaces({{0.0f, 0.5f}}).Build();
    const struct {
        float Start, Finish;
        std::vector<std::string> Parts;
    } cases[] = {
        {0.0f, 0.0f, {"Plain 0-0.5", "OffRoad 0.5-1"}},
        {0.25f, 0.25f, {"Plain 0.25-0.75", "OffRoad 0.75-0.25"}},
        {0.9f, 0.2f, {"OffRoad 0.05-0.2", "Plain 0.9-0.05"}},  // a part of a lap, through the seam
        {0.2f, 0.6f, {"Plain 0.2-0.4", "OffRoad 0.4-0.6"}},
    };
    for (const auto& [start, finish, parts] : cases) {
        // InterpolateRoad rewrites the parts, so every case starts with a new holder. The ends
        // have to be calculated before it runs, since it moves them together with the starts.
        RoadPartsHolder road(RoadPartInfoExtensions::AsRoadParts(*track));
        road.CalculateEnds();
        road.InterpolateRoad(start, finish);
        EXPECT_EQ(Texts(road.RoadPartInfos()), parts) << start;
    }
}

TEST(RoadAttributes, GiveValuesBetweenTheirPointsAndRoundTheSeam) {
    RoadSpeed speed;
    ParseValue("0 1, 0.5 0.8, 0.9 1", speed);
    // Past the last point the value runs on towards the first one of the next lap: 0.95 lies
    // between 0.9 and 1.0, and both have the value 1.
    for (const auto& [percent, mult] : {std::pair(0.25f, 0.9f), {0.5f, 0.8f}, {0.95f, 1.0f}, {1.0f, 1.0f}})
        EXPECT_NEAR(speed.GetSpeedMultByPercent(percent), mult, 1e-6f) << percent;
    // A single point holds for the whole lap.
    EXPECT_EQ(RoadSpeed({{0.3f, 0.7f}}).GetSpeedMultByPercent(0.9f), 0.7f);

    RoadBestPath path;
    ParseValue("0.1 2, 0.6 -2", path);
    // From 0.6 the way leads over the seam to 0.1, half a lap. At 0.975 three quarters of it are
    // done: -2 + 4 * 0.75 = 1. At 0.05 it is nine tenths, which gives 1.6.
    for (const auto& [percent, offset] : {std::pair(0.35f, 0.0f), {0.85f, 0.0f}, {0.975f, 1.0f}, {0.05f, 1.6f}})
        EXPECT_NEAR(path.GetXByPercent(percent), offset, 1e-5f) << percent;
    // The second argument takes a share of the offset: half of 1.6.
    EXPECT_NEAR(path.GetTargetXByPercent(0.05f, 0.5f), 0.8f, 1e-5f);

    // A missing value, a word in either place and a trailing comma are all rejected instead of
    // being skipped.
    for (const char* broken : {"0.1", "0.1 x", "a 1", "0 1,"})
        EXPECT_THROW(ParseValue(broken, path), Engine::FormatException) << broken;
}

TEST(RoadAttributes, WalkAlongTheirLimitsLapAfterLap) {
    RoadLimits limits;
    ParseValue("0 true, 0.5 false", limits);
    int index = 0;
    int laps = 0;
    float next = 0.0f;
    // The result tells whether there are any segments, not whether the limit is active: at 0.7 it
    // isn't, and the call still succeeds. The index is set to the segment that contains the
    // percent.
    ASSERT_TRUE(limits.SetRoadLimit(0.7f, index));
    // Each call returns the state of the current segment, stores where it ends and steps on. Laps
    // are added to that end, so it keeps growing: 1.0 and then 1.5 for the half-way point of the
    // second lap.
    EXPECT_FALSE(limits.UpdateRoadLimit(index, laps, next));
    EXPECT_EQ(next, 1.0f);
    EXPECT_TRUE(limits.UpdateRoadLimit(index, laps, next));
    EXPECT_EQ(next, 1.5f);
    EXPECT_FALSE(RoadLimits().SetRoadLimit(0.7f, index));

    ParseValue("0.2 true, 0.3 false", limits);
    // A segment includes its start, percents above 1 wrap round, and places before the first
    // segment belong to the last one: 0.1 is governed by the entry at 0.3.
    for (const auto& [percent, isNarrow] : {std::pair(0.1f, false), {0.2f, true}, {1.25f, true}, {0.9f, false}})
        EXPECT_EQ(limits.IsNarrowAt(percent), isNarrow) << percent;
    EXPECT_FALSE(RoadLimits().IsNarrowAt(0.5f));
}

TEST(RoadAttributes, AreTheSamePlacesTheOtherWayRound) {
    // The texts put a point at the very start, at the very end, and alone, where mirroring p to 1
    // - p meets the seam.
    for (const char* text : {"0 1, 0.3 0.8, 0.6 0.9", "0.02 1, 0.5 0.8, 1 0.9", "0.4 0.7"}) {
        RoadSpeed speed, reversed;
        ParseValue(text, speed);
        ParseValue(text, reversed);
        reversed.Reverse();
        for (float percent = 0.05f; percent < 1.0f; percent += 0.1f)
            EXPECT_NEAR(reversed.GetSpeedMultByPercent(1.0f - percent), speed.GetSpeedMultByPercent(percent), 1e-5f);
    }
    const auto reversed = [](const char* text) {
        RoadLimits limits;
        ParseValue(text, limits);
        limits.ReverseRoadLimits();
        std::string result;
        for (const RoadLimits::Segment& segment : limits.RoadLimitSegments)
            result += Engine::Format("{0:0.#} {1}, ", segment.SegmentStartPercent, segment.LimitActive);
        return result;
    };
    // A segment's new start is one minus its old end, not its old start. The entry active from 0.2
    // to 0.3 becomes 0.7 to 0.8, and the one that ran from 0.6 to 1 now starts at 0.
    EXPECT_EQ(reversed("0 true, 0.3 false, 0.6 true"), "0 True, 0.4 False, 0.7 True, ");
    EXPECT_EQ(reversed("0.2 true, 0.3 false"), "0.7 True, 0.8 False, ");
}

TEST(CarSplineProjector, TellsHowFarACarIsFromTheMiddle) {
    TestWorld world;
    const auto source = Engine::Templates::Parse(
        "<Object><SplineBehaviour name='road' isClosed='true' points='0 0 0; 10 0 0; 10 0 10; 0 0 10'/>"
        "<Object name='car'/><CarSplineProjector spline='#road' target='#car' percent='0.9'/></Object>");
    const auto top = Engine::Copy(source.get());
    // The car stands at 0.05 while the projector begins at 0.9, so it has to find its way across
    // the seam.
    const Engine::SplineSample place = top->Find<Engine::SplineBehaviour>()->Evaluate(0.05f);
    Engine::SceneObject& car = *top->Children()[1];
    car.SetPosition(place.Position + place.Right() * 0.7f);
    // The result points from the middle of the road to the car, here 0.7 units to the right.
    const Engine::Vector3 away = top->Find<CarSplineProjector>()->Project();
    EXPECT_NEAR(Engine::Distance(away, place.Right() * 0.7f), 0.0f, 0.01f);
}

TEST(TrackSpline, TurnsRoundAndKeepsItsFirstPoint) {
    TestWorld world;
    const auto source = Engine::Templates::Parse(
        "<TrackSpline><SplineBehaviour name='Spline' isClosed='true' points='0 0 0; 10 0 0; 10 0 10; 0 0 10'/>"
        "</TrackSpline>");
    const auto track = Engine::Copy<TrackSpline>(source.get());
    const Engine::Vector3 before = track->Spline->Evaluate(0.25f).Position;
    track->SetReverse(false);
    EXPECT_EQ(track->Spline->Evaluate(0.25f).Position, before);
    track->SetReverse(true);
    // Reversing keeps the start where it was and mirrors the rest, so what was at 0.25 is now at
    // 0.75.
    EXPECT_NEAR(Engine::Distance(track->Spline->Evaluate(0.0f).Position, {}), 0.0f, 0.01f);
    EXPECT_NEAR(Engine::Distance(track->Spline->Evaluate(0.75f).Position, before), 0.0f, 0.01f);
}

}
