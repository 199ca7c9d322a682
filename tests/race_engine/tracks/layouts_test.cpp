/*
 * Checks the real track layouts against the plans that drivers go by, then drives probes over the
 * instantiated scenes. The fixture holds a test world and one assets service; its Put method turns
 * a track id into a live spline, attributes and visual. Tests on plan data compare templates and
 * tables without building a scene, while the others put a track into the world, let frames pass
 * and query it by rays, mesh vertices or components. Tracks stay in the world until a test
 * destroys them, so a loop over layouts has to clear each one before the next.
 */
#include <gmock/gmock.h>

#include "engine/core/error.h"
#include "engine/physics/physics.h"
#include "engine/scene/template.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "framework/utils/animation_offset.h"
#include "model/road_data.h"
#include "model/road_data_table.h"
#include "race_engine/tavren_extensions.h"
#include "race_engine/tracks/shared_track_assets_service.h"
#include "race_engine/tracks/track_ground.h"
#include "race_engine/tracks/track_scenery.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using namespace Tavren::Models;

namespace {

struct Layouts : ::testing::Test {
    TestWorld World;
    // World is declared first and so is constructed before this object is created and destroyed
    // after the fixture's other members.
    SharedTrackAssetsService& Assets = SceneObject::Create("assets")->Add<SharedTrackAssetsService>();

    // Blocks on the load and then instantiates the result. Nothing here remembers the track, so a
    // caller that puts several must destroy them itself.
    TrackElements Put(const std::string& trackId) {
        return Tumble::TavrenExtensions::Instantiate(Assets.LoadResourcesAsync(trackId).Result());
    }
};

TEST_F(Layouts, AreTheSameInPlansAndOnTheRoad) {
    std::vector<std::string> names;
    for (const RoadDataRow& row : RoadDataRows()) {
        SCOPED_TRACE(row.BaseTrackId);
        names.emplace_back(row.BaseTrackId);
        const RoadData& plan = *RoadDataByTrack::GetRoadData(row.BaseTrackId);
        const std::string folder = "tracks/" + names.back();
        const auto road = Copy<TrackSpline>(Templates::Load(folder + "/Spline"));
        const auto attributes = Copy<RoadAttributes>(Templates::Load(folder + "/Attributes"));
        const Spline& curve = road->Spline->Curve();
        // The plan keeps its own copy of the length, which has to follow the curve whenever the
        // spline template is edited.
        EXPECT_NEAR(curve.Length(), plan.SplineLenght(), 0.02f);

        // Drivers go by the plan, corrected by how much their line is longer or shorter than the middle of the road.
        const std::vector<RoadSpeed::Point>& points = attributes->Speed->SpeedPoints;
        // This has to stop the test, because the loop below uses one index for both lists.
        ASSERT_EQ(points.size(), plan.SpeedPoints().size());
        for (std::size_t i = 0; i < points.size(); ++i) {
            EXPECT_NEAR(points[i].PathPercent, plan.SpeedPoints()[i].PathPercent, 1e-4f);
            EXPECT_NEAR(points[i].GoodSpeedMult, plan.SpeedPoints()[i].GoodSpeedMult, 0.13f);
        }
        for (int i = 0; i < 480; ++i) {
            const float percent = float(i) / 480.0f;
            // Reach is 1.5 units as a share of the lap: on a road of 240 units it is 0.00625. At i
            // = 0 the first sample therefore has a negative percent, which the curve has to
            // accept.
            const float reach = 1.5f / curve.Length();
            // The two directions are taken three units apart, and the angle is turned into
            // radians. An arc of 3 units on a circle of radius 4.8 turns by 3 / 4.8 = 0.625
            // radians, about 36 degrees, so the limit below amounts to a smallest bend radius of
            // 4.8 units.
            const float turn =
                Angle(curve.Evaluate(percent - reach).Forward, curve.Evaluate(percent + reach).Forward) * DegToRad;
            EXPECT_LT(turn, 3.0f / 4.8f) << "too tight a bend at " << percent;
            EXPECT_LT(std::fabs(attributes->BestPath->GetXByPercent(percent)), 1.0f);
        }
    }
    // Comparing whole vectors also checks the order and the number of layouts, so a new layout has
    // to be added to both lists in the same place.
    EXPECT_EQ(names, SharedTrackAssetsService::ListLayouts());
}

TEST_F(Layouts, KeepTheSpeedsThatWereGiven) {
    // Keys in Speeds count points from one, so {34, 0.75f} is the element with index 33. Only
    // chosen points are listed; Count covers the length of the whole list.
    const struct {
        const char* Layout;
        float Length;
        std::size_t Count;
        std::map<int, float> Speeds;
    } rows[] = {
        {"greenValley", 239.3907f, 50, {{1, 1}, {2, 0.9997898f}, {3, 0.9597892f}, {4, 0.8459987f}, {34, 0.75f}}},
        {"sandyRoad", 240.9926f, 40, {{1, 0.8979801f}, {2, 0.7563572f}, {5, 1}, {14, 0.75f}, {38, 0.75f}}},
        {"monasteryTrail", 243.1736f, 50, {{1, 0.800297f}, {3, 0.9f}, {5, 0.7874992f}}},
        {"testCircle", 155.8175f, 1, {{1, 1}}}};
    for (const auto& [layout, length, count, speeds] : rows) {
        const RoadData& road = *RoadDataByTrack::GetRoadData(layout);
        // The comparison is exact: these are stored values, and even a rounding difference counts
        // as a change.
        EXPECT_EQ(road.SplineLenght(), length);
        ASSERT_EQ(road.SpeedPoints().size(), count);
        for (const auto& [point, speed] : speeds)
            EXPECT_EQ(road.SpeedPoints()[std::size_t(point - 1)].GoodSpeedMult, speed) << layout << " " << point;
    }
    // The sum over all points catches changes in those the table above doesn't list. Dividing by
    // 50 relies on the count checked for the same layout.
    float sum = 0.0f;
    for (const RoadSpeedPoint& point : RoadDataByTrack::GetRoadData("greenValley")->SpeedPoints())
        sum += point.GoodSpeedMult;
    EXPECT_NEAR(sum / 50.0f, 0.963f, 0.0005f);
}

// Everywhere there is ground to drive on, and nothing stands in the way.
TEST_F(Layouts, HaveAClearRoad) {
    // Half widths are measured from the middle of the road. Things placed under a TrackNarrows may
    // come closer, down to 0.85 units, but no nearer.
    constexpr float HalfWidth = 1.5f;
    constexpr float NarrowHalfWidth = 0.85f;
    constexpr float CarHeight = 1.0f;
    for (const std::string& layout : SharedTrackAssetsService::ListLayouts()) {
        SCOPED_TRACE(layout);
        const TrackElements track = Put(layout);
        World.Frames(2);
        const Spline& road = track.Spline->Spline->Curve();
        for (int i = 0; i < 240; ++i) {
            const SplineSample sample = road.Evaluate(float(i) / 240.0f);
            // Two units to each side is further out than the clear lane of 1.5, so ground has to
            // go on for another half unit past it.
            for (const float side : {-2.0f, 0.0f, 2.0f}) {
                // The ray starts one unit above the spline and is two long, so it finds ground
                // from one unit above to one unit below the road's middle.
                const auto ground = Physics::Raycast(sample.Position + sample.Right() * side + Vector3::Up(),
                                                     -Vector3::Up(), 2.0f, MaskOf(Layer::Road, Layer::Ground));
                // An assertion is needed here because the hit is dereferenced on the next line.
                ASSERT_TRUE(ground) << i << " " << side;
                EXPECT_NEAR(ground->Point.Y, sample.Position.Y, 0.06f) << i << " " << side;
            }
        }
        const TrackGround& ground = *track.Visual->Object().Find<TrackGround>();
        for (MeshRenderer* thing : track.Visual->Object().FindAll<MeshRenderer>()) {
            // The ground itself naturally touches the road, so everything below a TrackGround is
            // left out, as are objects named "light".
            if (thing->Object().FindAbove<TrackGround>() || thing->Object().Name() == "light") continue;
            const float halfWidth = thing->Object().FindAbove<TrackNarrows>() ? NarrowHalfWidth : HalfWidth;
            const Bounds box = thing->WorldBox();
            const RoadDistance nearest = ground.RoadAt(box.Center().X, box.Center().Z);
            // A cheap test before going through vertices. Half the diagonal of the box's footprint
            // is the radius of a circle round all of it: a box of 3 by 4 gives 2.5, so with a half
            // width of 1.5 it is skipped when its centre is more than 4 units away.
            if (nearest.Away > halfWidth + Vector3(box.Size().X, 0, box.Size().Z).Length() * 0.5f) continue;
            if (thing->Object().IsUnder(*track.Visual->RoadPreview)) continue;
            for (const Vertex& vertex : thing->Mesh()->Data().Vertices) {
                const Vector3 place = thing->Object().PointToWorld(vertex.Position);
                const RoadDistance at = ground.RoadAt(place.X, place.Z);
                // A vertex counts only inside the lane and between the road's surface and one unit
                // above it. Arches overhead and foundations below are therefore allowed.
                if (at.Away > halfWidth || place.Y > at.Height + CarHeight || place.Y < at.Height) continue;
                ADD_FAILURE() << thing->Object().Name() << " stands on the road at " << at.Percent;
                // One report for each object is enough; without this a single misplaced model
                // would fail once for every vertex.
                break;
            }
        }
        // All three parts go at once, so that the rays for the next layout can't hit the ground of
        // this one.
        for (SceneObject* part : {&track.Spline->Object(), &track.Attributes->Object(), &track.Visual->Object()})
            part->DestroyNow();
    }
}

// A clip leads them, and a model has the cable.
TEST_F(Layouts, LeadCabinsAlongTheirCable) {
    const TrackElements track = Put("cedarPassDay");
    World.Frames(2);
    const SceneObject& cabin = track.Visual->Object().Find<Tavren::Utils::AnimationOffset>()->Object();
    // The cable is the mesh of the cabin's parent. The cabin's local position is in that same
    // space, so the ray below needs no conversion to world space.
    const MeshData& line = cabin.Parent()->Get<MeshRenderer>()->Mesh()->Data();
    for (int second = 0; second < 60; ++second) {
        World.Seconds(1.0);
        // The ray starts 0.1 above the cabin's origin and points down. A distance from 0 to 0.2
        // means that the cable passes within 0.1 of the origin; a negative result fails the test.
        const float below = line.Hit({cabin.LocalPosition() + Vector3::Up() * 0.1f, -Vector3::Up()});
        EXPECT_TRUE(below >= 0.0f && below < 0.2f) << "after " << second << " s: " << below;
    }
}

TEST_F(Layouts, AreFoundByTrackAndTimeOfDay) {
    // The top colour of the sky serves as a fingerprint of the loaded variant. It is copied out
    // before the visual that holds it is destroyed.
    const auto lightOf = [this](const char* trackId) {
        const TrackElements track = Put(trackId);
        World.Frames(1);
        const Color sky = track.Visual->Object().Find<Sky>()->_top;
        track.Visual->Object().DestroyNow();
        return sky;
    };
    const Color day = lightOf("testCircleDay");
    EXPECT_NE(lightOf("testCircleNight"), day);
    // Letter case doesn't matter, and neither does the suffix after the dot: both ids lead to the
    // same night variant.
    EXPECT_EQ(lightOf("testCircleNight.replica12"), lightOf("TESTCIRCLENIGHT"));
    // An id without a time of day falls back to the day variant.
    EXPECT_EQ(lightOf("testCircle"), day);
    for (const char* unknown : {"testCircleNoon", "nowhereDay", ""}) {
        try {
            Assets.LoadResourcesAsync(unknown).Result();
            // Reached only if the load throws nothing. An exception of another type isn't caught
            // here and fails the test as well.
            ADD_FAILURE() << unknown;
        } catch (const ArgumentException& error) {
            EXPECT_THAT(error.Message(), testing::HasSubstr("can't find resources for track " + std::string(unknown)));
        }
    }
    // A second service gives way to the first.
    const Ref<SceneObject> second = SceneObject::Create("second");
    second->Add<SharedTrackAssetsService>();
    // The extra service is gone once a frame has passed; the Ref can still be asked whether its
    // object lives.
    World.Frames(1);
    EXPECT_FALSE(second->IsAlive());
    EXPECT_EQ(SharedTrackAssetsService::Instance(), &Assets);
}

}
