/*
 * Builds the collider that cars drive on, by sampling the road's spline and joining the samples to
 * a flat strip of triangles.
 */
#include "tracks/road_bed.h"

#include "engine/core/error.h"
#include "engine/physics/collider.h"
#include "engine/splines/spline.h"
#include "engine/stage/mesh.h"
#include "tracks/track_elements.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(RoadBed)

void RoadBed::OnWake() {
    const TrackVisual* visual = Object().FindAbove<TrackVisual>();
    if (!visual) throw InvalidOperationException("The bed of a road must stand below a TrackVisual.");
    const Spline& road = visual->Road();
    MeshData bed;
    // Both ends are sampled: 480 pieces take 481 samples and 962 vertices.
    for (int i = 0; i <= _pieces; ++i) {
        const SplineSample sample = road.Evaluate(float(i) / float(_pieces));
        bed.Vertices.push_back({sample.Position - sample.Right() * _halfWidth});
        bed.Vertices.push_back({sample.Position + sample.Right() * _halfWidth});
        if (i == _pieces) break;
        // Each sample adds a left and a right vertex, so piece 3 starts at vertex 6 and its
        // triangles are 6, 8, 9 and 6, 9, 7.
        const auto first = std::uint32_t(2 * i);
        for (const std::uint32_t corner : {0, 2, 3, 0, 3, 1})
            bed.Indices.push_back(first + corner);
    }
    Object().SetLayer(Layer::Road);
    Object().Add<MeshCollider>().SetMesh(Mesh::Create(std::move(bed), "bed"));
}

}
