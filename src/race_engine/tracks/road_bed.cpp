/*
 * Gives a road a collider of its own when the object wakes, a strip sampled from the curve of the
 * TrackVisual above. It adds no renderer, so the strip is only for physics.
 */
#include "race_engine/tracks/road_bed.h"

#include "engine/core/error.h"
#include "engine/physics/collider.h"
#include "engine/splines/spline.h"
#include "engine/stage/mesh.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(RoadBed)

std::shared_ptr<Mesh> MakeRoadBed(const Spline& road, float halfWidth, int pieces) {
    MeshData bed;
    // One pair of vertices more than there are pieces: the last pair closes the strip at share 1
    // and starts no piece. pieces must be above zero, as it divides.
    for (int i = 0; i <= pieces; ++i) {
        const SplineSample sample = road.Evaluate(float(i) / float(pieces));
        bed.Vertices.push_back({sample.Position - sample.Right() * halfWidth});
        bed.Vertices.push_back({sample.Position + sample.Right() * halfWidth});
        if (i == pieces) break;
        const auto first = std::uint32_t(2 * i);
        // Even corners are on the left, odd ones on the right; both triangles wind the same way.
        for (const std::uint32_t corner : {0, 2, 3, 0, 3, 1})
            bed.Indices.push_back(first + corner);
    }
    return Mesh::Create(std::move(bed), "bed");
}

void RoadBed::OnWake() {
    const TrackVisual* visual = Object().FindAbove<TrackVisual>();
    if (!visual) throw InvalidOperationException("The bed of a road must stand below a TrackVisual.");
    Object().SetLayer(Layer::Road);
    Object().Add<MeshCollider>().SetMesh(MakeRoadBed(visual->Road(), _halfWidth, _pieces));
}

}
