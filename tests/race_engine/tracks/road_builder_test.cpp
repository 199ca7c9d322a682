/*
 * Builds a ring road from surface starts and joins spline blocks, then checks the exact places of
 * the pieces. The fixture copies a small scene whose builder has prefabs for three surfaces and
 * for two of the transitions; Build runs it and turns each laid piece into a line of text with its
 * clip range. Expected numbers follow from the ring's 240 units and a transition of 8: half a
 * transition is 4 / 240 = 0.0167 of a lap. The last tests cover the key that finds a transition
 * and the merging of separate splines into one.
 */
#include <gmock/gmock.h>

#include "engine/scene/template.h"
#include "race_engine/tracks/default_road_builder_service.h"
#include "race_engine/tracks/default_spline_merger_service.h"
#include "race_engine/tracks/road_parts.h"
#include "race_engine/tracks/track_elements.h"
#include "race_engine/tracks/track_road_builder.h"
#include "support/test_services.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using Tavren::Models::SurfaceType;
using testing::ElementsAre;

namespace {

// A ring of 240 units, and a builder with a piece for each surface.
constexpr const char* Scene = R"(
<Object>
  <TrackSpline><SplineBehaviour name="Spline" isClosed="true"
    points="0 0 38.1972; 38.1972 0 0; 0 0 -38.1972; -38.1972 0 0"/></TrackSpline>
  <TrackVisual><Object name="RoadPreview"/></TrackVisual>
  <TrackRoadBuilder _transitionLen="8">
    <RoadPartMaterial name="_roadPartsMaterials" Type="Plain">
      <Template name="Prefab"><RoadPart name="plain"><SplineMesh name="_splineMesh"><SplineMeshChannel/></SplineMesh></RoadPart></Template>
    </RoadPartMaterial>
    <RoadPartMaterial name="_roadPartsMaterials" Type="OffRoad">
      <Template name="Prefab"><RoadPart name="dirt"><SplineMesh name="_splineMesh"><SplineMeshChannel/></SplineMesh></RoadPart></Template>
    </RoadPartMaterial>
    <RoadPartMaterial name="_roadPartsMaterials" Type="Rainy">
      <Template name="Prefab"><RoadPart name="water"><With><SplineMesh/></With></RoadPart></Template>
    </RoadPartMaterial>
    <RoadTransitionMaterial name="_roadTransitionsMaterial" TypeFrom="Plain" TypeTo="OffRoad">
      <Template name="Prefab"><RoadPart name="step"><SplineMesh name="_splineMesh">
        <SplineMeshChannel channel="Before" clipTo="0.5"/>
        <SplineMeshChannel channel="After" clipFrom="0.5"/>
        <SplineMeshChannel channel="Bridge"/>
      </SplineMesh></RoadPart></Template>
    </RoadTransitionMaterial>
    <RoadTransitionMaterial name="_roadTransitionsMaterial" TypeFrom="Rainy" TypeTo="OffRoad">
      <Template name="Prefab"><RoadPart name="shore"><SplineMesh name="_splineMesh"/></RoadPart></Template>
    </RoadTransitionMaterial>
  </TrackRoadBuilder>
</Object>)";

// Members depend on those above them: Top is copied from Source, and Builder is a reference into
// Top. Their order has to stay as it is.
struct RoadBuilder : ::testing::Test {
    TestWorld World;
    TestLogger Logger;
    std::unique_ptr<Template> Source = Templates::Parse(Scene);
    Ref<SceneObject> Top = Source->Copy();
    TrackRoadBuilder& Builder = *Top->Find<TrackRoadBuilder>();
    DefaultRoadBuilderService Service;

    // "plain 0.0167-0.4833"
    std::vector<std::string> Build(std::initializer_list<std::pair<SurfaceType, float>> starts) {
        // Only the starts are filled in, and each end is left at zero; the builder has to work out
        // the ends from the starts that follow.
        RoadPartInfos parts;
        for (const auto& [type, start] : starts)
            parts.push_back(std::make_shared<RoadPartInfo>(RoadPartInfo{type, start, 0.0f}));
        // The attributes are an empty reference, so building a road mustn't depend on them.
        Builder.BuildRoad(Service, Logger,
                          {Top->Find<TrackSpline>(), Ref<RoadAttributes>(), Top->Find<TrackVisual>(true)}, parts);
        std::vector<std::string> texts;
        // Children come in the order they were laid, which the expected lists rely on. Those
        // without a spline mesh aren't pieces of road and are passed over.
        for (const SceneObject* piece : Builder.Object().Children()) {
            const SplineMesh* mesh = piece->Find<SplineMesh>();
            if (!mesh) continue;
            // Pieces are expected to be left with their spline meshes switched off once the build
            // is over.
            EXPECT_FALSE(mesh->Enabled());
            char numbers[40];
            std::snprintf(numbers, sizeof numbers, " %.4f-%.4f", double(mesh->ClipFrom()), double(mesh->ClipTo()));
            texts.push_back(piece->Name() + numbers);
        }
        return texts;
    }
};

TEST_F(RoadBuilder, LaysARingOfPiecesWithStepsBetweenThem) {
    // Each surface gives up half a transition at either end: 0.5 - 0.0167 = 0.4833. The step fills
    // the gap and reaches about 0.0004 further, a tenth of a unit, so that it overlaps its
    // neighbours. The last step runs through the seam, which is why its end is smaller than its
    // start.
    EXPECT_THAT(Build({{SurfaceType::Plain, 0.0f}, {SurfaceType::OffRoad, 0.5f}}),
                ElementsAre("plain 0.0167-0.4833", "step 0.4829-0.5171", "dirt 0.5167-0.9833", "step 0.9829-0.0171"));
    EXPECT_FALSE(Top->Find<TrackVisual>()->RoadPreview->ActiveSelf());
    // The indices match the list above: 0 is plain, 1 the first step, 2 dirt and 3 the step back.
    const std::vector<SplineMesh*> meshes = Builder.Object().FindAll<SplineMesh>();
    EXPECT_EQ(meshes[0]->Channels()[0]->Count(), 11);  // 112 units, 10 for each 100

    // The way back into the first surface uses the same step, turned round.
    const auto channel = [&meshes](int mesh, const char* name) { return meshes[std::size_t(mesh)]->Channel(name); };
    EXPECT_EQ(channel(1, "Before")->ClipTo(), 0.5f);
    // Turning a step round mirrors each channel's range, from a-b to (1 - b)-(1 - a). Before goes
    // from 0-0.5 to 0.5-1 and After from 0.5-1 to 0-0.5, while Bridge keeps its full range and has
    // its mesh turned by 180 degrees.
    EXPECT_EQ(channel(3, "Before")->ClipFrom(), 0.5f);
    EXPECT_EQ(channel(3, "Before")->ClipTo(), 1.0f);
    EXPECT_EQ(channel(3, "After")->ClipFrom(), 0.0f);
    EXPECT_EQ(channel(3, "After")->ClipTo(), 0.5f);
    EXPECT_EQ(channel(3, "Bridge")->ClipTo(), 1.0f);
    EXPECT_EQ(channel(3, "Bridge")->MeshAngles().Y, 180.0f);
}

TEST_F(RoadBuilder, LaysOneSurfaceWithoutASeamAndNoStepsBetweenEqualOnes) {
    // With a single surface the given start of 0.3 plays no part: the piece covers the whole lap
    // from 0 to 1, and nothing is trimmed for a step.
    EXPECT_THAT(Build({{SurfaceType::OffRoad, 0.3f}}), ElementsAre("dirt 0.0000-1.0000"));
}

TEST_F(RoadBuilder, SkipsStepsBetweenEqualSurfacesAndLeavesWaterItsShore) {
    // The last surface equals the first, so their meeting point at 0.2 gets no step and neither
    // piece is trimmed there. A shore overlaps the dirt by 0.0004 (0.4829, 0.8171) but ends flush
    // with the water (0.5167, 0.7833).
    EXPECT_THAT(Build({{SurfaceType::OffRoad, 0.2f}, {SurfaceType::Rainy, 0.5f}, {SurfaceType::OffRoad, 0.8f}}),
                ElementsAre("dirt 0.2000-0.4833", "shore 0.4829-0.5167", "water 0.5167-0.7833", "shore 0.7833-0.8171",
                            "dirt 0.8167-0.2000"));
    // The water prefab has a SplineMesh component, but its _splineMesh field isn't set. That earns
    // a warning and no more: the piece is still laid and clipped.
    EXPECT_THAT(Logger.Lines, ElementsAre("Warning: SplineMesh is null in prefab RoadPart with name water"));
}

TEST_F(RoadBuilder, KeepsWhatItCouldBuild) {
    // No transition is defined between Plain and Rainy. What was laid before that point stays,
    // already trimmed for the step that never comes, and the water isn't laid.
    EXPECT_THAT(Build({{SurfaceType::Plain, 0.0f}, {SurfaceType::Rainy, 0.5f}}), ElementsAre("plain 0.0167-0.4833"));
}

TEST(RoadTemplates, HaveOneStepForBothDirections) {
    // The key doesn't depend on the order of the two surfaces, so one prefab serves both
    // directions and the builder only has to turn it round.
    EXPECT_EQ(RoadTemplates::GetHash(SurfaceType::OffRoad, SurfaceType::Icy), 2001);
    EXPECT_EQ(RoadTemplates::GetHash(SurfaceType::Icy, SurfaceType::OffRoad), 2001);
    EXPECT_EQ(RoadTemplates::GetHash(SurfaceType::Plain, SurfaceType::Rainy), 3000);
}

TEST(SplineMerger, JoinsBlocksEndToEnd) {
    TestWorld world;
    const auto source = Templates::Parse(R"(
<Object position="5 0 0">
  <SplineBehaviour name="bend" points="0 0 0, 0 0 -1, 0 0 1; 4 0 4, -1 0 0, 1 0 0"/>
  <SplineBehaviour name="line" points="0 0 0, -1 0 0, 2 0 0; 10 1 0, -1 0 0, 1 0 0"/>
  <SplineBehaviour name="target" points="0 0 0; 1 0 0"/>
</Object>)");
    const Ref<SceneObject> top = source->Copy();
    const auto spline = [&top](const char* name) { return top->Child(name)->Get<SplineBehaviour>(); };
    // The bend is used twice, so the merger has to place copies of its points and leave the block
    // itself alone; the last check confirms that.
    DefaultSplineMergerService().Merge(*spline("target"), {spline("bend"), spline("line"), spline("bend")});
    const std::vector<SplinePoint> points = spline("target")->Points(Space::World);
    // Three blocks of two points share two joints: 6 - 2 = 4.
    ASSERT_EQ(points.size(), 4u);
    // Ahead, to the right, ten units straight on, and round the next bend.
    const Vector3 places[] = {{0, 0, 0}, {4, 0, 4}, {14, 1, 4}, {18, 1, 0}};
    for (std::size_t i = 0; i < 4; ++i)
        EXPECT_LT(Distance(points[i].Position, places[i]), 1e-4f) << i;
    // The joint takes its incoming handle from the bend and its outgoing one from the line, one
    // and two units long. Both lengths survive, so the handles lie in one line but aren't mirror
    // images.
    EXPECT_EQ(points[1].Type, SplinePointType::SmoothFree);
    EXPECT_LT(Distance(points[1].Handle1, {3, 0, 4}), 1e-4f);
    EXPECT_LT(Distance(points[1].Handle2, {6, 0, 4}), 1e-4f);
    EXPECT_EQ(spline("bend")->Points(Space::Local)[0].Position, Vector3());
}

}
