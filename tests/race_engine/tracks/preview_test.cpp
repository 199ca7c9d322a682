/*
 * Shows tracks in a miniature preview and counts what appears: road pieces and a pin for each kind
 * of surface. The page is parsed from markup and copied into a world that can draw, while the road
 * builder is handed over through the test services. One preview is initialised with three tracks
 * in turn, so the counts also prove that nothing remains from the track before.
 */
#include <gmock/gmock.h>

#include "engine/scene/template.h"
#include "engine/splines/spline_behaviour.h"
#include "engine/stage/mesh_renderer.h"
#include "race_engine/tracks/default_road_builder_service.h"
#include "race_engine/tracks/road_part.h"
#include "race_engine/tracks/track_preview_renderer.h"
#include "support/picture.h"
#include "support/test_context.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using Tavren::Models::Track;

namespace {

TEST(TrackPreview, ShowsTheSurfacesOfATrackWithAPinForEach) {
    // Registered by reference, so it is declared before the services and the world and is
    // destroyed after both.
    DefaultRoadBuilderService roads;
    TestServices services;
    services.Add<IRoadBuilderService>(roads);
    TestWorld world({.HasPicture = true});
    const auto page = Templates::Parse(
        "<Element anchors='stretch'><With><Canvas/></With><Image anchors='stretch' color='sky'/>"
        "<TrackPreviewRenderer template='tracks/Miniature'/></Element>");
    const Ref<SceneObject> screen = page->Copy();
    TrackPreviewRenderer& preview = *screen->Find<TrackPreviewRenderer>();
    // The builder doesn't exist until a track is given, and it is gone again after Disable at the
    // end.
    EXPECT_FALSE(preview.Object().Find<PreviewRoadBuilder>());

    // Waits for the preview, lets two frames pass, and returns the number of road pieces and the
    // number of pins.
    const auto show = [&](const Tavren::Models::Shared<Track>& track) {
        preview.InitTrackPreviewAsync(track).Result();
        world.Frames(2);
        return std::pair(preview.Object().FindAll<RoadPart>().size(), preview.Object().FindAll<SurfacePin>().size());
    };
    // Four stretches need three steps between them, which makes seven pieces. Plain occurs twice
    // but gets one pin, so there are three pins. The miniature road is open, so no step joins its
    // end to its beginning.
    EXPECT_EQ(show(Track::Builder()
                       .PlainSurfaces({{0.0f, 0.3f}, {0.5f, 0.75f}})
                       .OffRoadSurfaces({{0.3f, 0.5f}})
                       .RainySurfaces({{0.75f, 1.0f}})
                       .Build()),
              std::pair(std::size_t(7), std::size_t(3)));
    const Picture picture = SavePicture(world.World(), "track-miniature");
    EXPECT_GT(Contrast(picture, {0.1f, 0.4f, 0.8f, 0.2f}), 0.3f);
    EXPECT_EQ(show(Track::Builder().IcySurfaces({{0.0f, 1.0f}}).Build()), std::pair(std::size_t(1), std::size_t(1)));

    // A surface that runs over the finish lies at both ends of the road, as long as it is there.
    EXPECT_EQ(show(Track::Builder().PlainSurfaces({{0.5f, 1.25f}}).OffRoadSurfaces({{0.25f, 0.5f}}).Build()),
              std::pair(std::size_t(5), std::size_t(2)));
    // Plain from 0.5 to 1.25 is split at the finish into 0.5 to 1 and 0 to 0.25. With OffRoad
    // between them that is three pieces and two steps, and the first piece should be the short one
    // at the start.
    const RoadPart& begin = *preview.Object().FindAll<RoadPart>().front();
    const Bounds box = begin.Object().Find<MeshRenderer>()->WorldBox();
    const SplineBehaviour& road = *preview.Object().Find<SplineBehaviour>();
    // The piece covers a quarter of the road, give or take a tenth: for a length of 10 its width
    // may be 1.5 to 3.5. That leaves room for the part a step takes.
    EXPECT_NEAR(box.Max.X - box.Min.X, 0.25f * road.Length(), 0.1f * road.Length());
    EXPECT_NEAR(box.Min.X, road.Evaluate(0.0f).Position.X, 0.01f * road.Length());

    // Checked after the last track, so an error logged for any of the three is found.
    EXPECT_THAT(services.Logger.Lines, testing::Not(testing::Contains(testing::HasSubstr("Error"))));
    preview.Disable();
    EXPECT_FALSE(preview.Object().Find<PreviewRoadBuilder>());
}

}
