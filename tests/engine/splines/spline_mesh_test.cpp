/*
 * Lays copies of a flat plate along a spline and checks the mesh that comes out, by counting
 * triangles, casting rays at its collider and looking at vertices and winding. Sources are set on
 * the channels first and Rebuild is called afterwards; the result is then read from the SplineMesh
 * and its components.
 */
#include "engine/splines/spline_mesh.h"

#include <gmock/gmock.h>

#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/stage/mesh_renderer.h"
#include "support/test_world.h"

namespace Engine {
namespace {

constexpr const char* Road = R"(
<Object position="0 2 0">
  <SplineBehaviour name="ring" isClosed="true" points="0 0 10; 10 0 0; 0 0 -10; -10 0 0"/>
  <SplineMesh name="road" spline="#ring" clipFrom="0.9" clipTo="0.4" layer="Road">
    <With><MeshRenderer/><MeshCollider/></With>
    <SplineMeshChannel channel="Road" isCountAutomatic="false" count="20"/>
  </SplineMesh>
</Object>)";

// Two units wide around X 0 and two long from Z 0 on. The corners are ordered so that both
// triangles face up: for the first, the cross product of (0, 0, 2) and (2, 0, 2) has a Y of 4.
std::shared_ptr<const Mesh> Plate() {
    MeshData plate;
    for (const Vector3 corner : {Vector3{-1, 0, 0}, {-1, 0, 2}, {1, 0, 2}, {1, 0, 0}})
        plate.Vertices.push_back({corner});
    plate.Indices = {0, 1, 2, 0, 2, 3};
    return Mesh::Create(plate);
}

TEST(SplineMesh, BendsItsChannelsThroughTheSeamOfARing) {
    TestWorld world;
    const auto source = Templates::Parse(Road);
    const Ref<SceneObject> top = source->Copy();
    SplineMesh& road = *top->Find<SplineMesh>();
    SplineMeshChannel& channel = *road.Channel("Road");
    channel.SetSource(Plate());
    road.Rebuild();
    // 20 plates of two triangles each.
    EXPECT_EQ(road.Result()->Data().TriangleCount(), 40u);
    EXPECT_EQ(road.Object().Get<MeshRenderer>()->Mesh(), road.Result());
    // It lies on half the ring, one unit to each side, at the height of the spline, and looks up.
    const auto heightAt = [](float percent, float radius) {
        const float angle = percent * 2.0f * Pi;
        // The ray starts at a height of 5 and ends at -5, and sees only the layer of the road. A
        // miss gives 0, which can't be mistaken for the road at 2.
        const auto hit = Physics::Raycast({std::sin(angle) * radius, 5, std::cos(angle) * radius}, {0, -1, 0}, 10,
                                          MaskOf(Layer::Road));
        return hit ? hit->Point.Y : 0.0f;
    };
    // On both sides of the seam, and up to 0.9 of the one unit that the road reaches to either
    // side.
    for (const float percent : {0.92f, 0.0f, 0.2f, 0.38f})
        for (const float radius : {9.1f, 10.0f, 10.9f})
            EXPECT_NEAR(heightAt(percent, radius), 2.0f, 0.01f) << percent << " " << radius;
    // The first two lie just beyond the ends of the clip, the other two just beyond the outer and
    // inner edge.
    for (const auto& [percent, radius] : {std::pair(0.42f, 10.0f), {0.88f, 10.0f}, {0.1f, 11.2f}, {0.1f, 8.8f}})
        EXPECT_EQ(heightAt(percent, radius), 0.0f) << percent << " " << radius;
    for (const Vertex& vertex : road.Result()->Data().Vertices)
        EXPECT_GT(vertex.Normal.Y, 0.99f);
}

TEST(SplineMesh, MirrorsTurnsAndStretchesItsMeshes) {
    TestWorld world;
    const auto source = Templates::Parse(R"(
<Object>
  <SplineBehaviour name="line" points="0 0 0; 0 0 20"/>
  <SplineMesh name="road" spline="#line">
    <SplineMeshChannel channel="Left" clipTo="0.5" meshScale="0.5 1 1" meshOffset="-2 0 0"/>
    <SplineMeshChannel channel="Right" clipFrom="0.5" isMirrored="true" meshOffset="2 0 0"/>
  </SplineMesh>
</Object>)");
    const Ref<SceneObject> top = source->Copy();
    SplineMesh& road = *top->Find<SplineMesh>();
    for (SplineMeshChannel* channel : road.Channels())
        channel->SetSource(Plate());
    road.Rebuild();
    const MeshData& mesh = road.Result()->Data();
    EXPECT_EQ(mesh.TriangleCount(), 20u);  // five plates of 2 units on each half
    for (const Vertex& vertex : mesh.Vertices) {
        const bool isLeft = vertex.Position.X < 0.0f;
        // The left plates are scaled to half their width around X -2, so their edges lie 0.5 away;
        // the right ones keep 1 unit around X 2.
        EXPECT_NEAR(std::fabs(vertex.Position.X - (isLeft ? -2.0f : 2.0f)), isLeft ? 0.5f : 1.0f, 1e-4f);
        EXPECT_TRUE(isLeft ? vertex.Position.Z < 10.01f : vertex.Position.Z > 9.99f);
    }
    // Mirroring alone turns the winding round, and the faces of the right channel would then look
    // down. The cross product of two sides shows where each triangle really faces.
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        const Vector3 a = mesh.Vertices[mesh.Indices[i]].Position;
        const Vector3 b = mesh.Vertices[mesh.Indices[i + 1]].Position;
        const Vector3 c = mesh.Vertices[mesh.Indices[i + 2]].Position;
        EXPECT_GT(Cross(b - a, c - a).Y, 0.0f);
    }
}

}
}
