#include "support/test_tracks.h"

#include "engine/core/format.h"
#include "engine/physics/collider.h"
#include "engine/splines/spline.h"
#include "engine/stage/mesh.h"
#include "model/road_data.h"

using namespace Engine;
using Tavren::Models::RoadData;

namespace {

Spline LoopOfLength(float length) {
    std::vector<SplinePoint> points;
    ParseValue(TestTracks::Loop, points);
    const float scale = length / Spline(points, true).Length();
    for (SplinePoint& point : points)
        point = {SplinePointType::Automatic, point.Position * scale, {}, {}};
    return Spline(points, true);
}

std::string SplineText(const Spline& loop) {
    std::string points;
    for (const SplinePoint& point : loop.Points())
        points += Format("{0} {1} {2}; ", point.Position.X, point.Position.Y, point.Position.Z);
    return "<TrackSpline><SplineBehaviour name='Spline' isClosed='true' points='" + points + "'/></TrackSpline>";
}

// Triangles like those of the game's roads, with a shoulder on both sides.
void LayGround(const Spline& loop) {
    constexpr int Pieces = 400;
    constexpr float HalfWidth = 4.0f;
    MeshData ground;
    for (int i = 0; i <= Pieces; ++i) {
        const SplineSample sample = loop.Evaluate(float(i) / float(Pieces));
        ground.Vertices.push_back({sample.Position - sample.Right() * HalfWidth});
        ground.Vertices.push_back({sample.Position + sample.Right() * HalfWidth});
        if (i == Pieces) break;
        const auto first = std::uint32_t(2 * i);
        for (const std::uint32_t corner : {0, 2, 3, 0, 3, 1})
            ground.Indices.push_back(first + corner);
    }
    const Ref<SceneObject> road = SceneObject::Create("road");
    road->SetLayer(Layer::Road);
    road->Add<MeshCollider>().SetMesh(Mesh::Create(ground));
}

// On the inside of each bend. The car's way is shorter there, so it goes slower by as much.
std::string AttributesText(const Spline& loop, const RoadData& road) {
    std::string speeds;
    std::string line;
    for (const auto& [percent, mult] : road.SpeedPoints()) {
        const float reach = 2.0f / loop.Length();
        const float bend =
            SignedAngle(loop.Evaluate(percent - reach).Forward, loop.Evaluate(percent + reach).Forward, Vector3::Up()) *
            DegToRad / 4.0f;
        const float offset = Clamp(bend * 7.0f, -1.0f, 1.0f) * 0.6f;
        speeds += Format("{0} {1},", percent, mult * (1.0f - bend * offset));
        line += Format("{0} {1},", percent, offset);
    }
    speeds.pop_back();
    line.pop_back();
    return "<RoadAttributes Speed='" + speeds + "' BestPath='" + line + "'/>";
}

}

Task<Tavren::Services::TrackObjectResources> TestTracks::LoadResourcesAsync(std::string trackId) {
    Templates& track = _tracks[trackId];
    if (!track.Spline) {
        Tavren::Models::Track named;
        named.IndexedTrackId = trackId;
        const RoadData* road = Tavren::Models::RoadDataByTrack::GetRoadData(named);
        if (!road) throw ArgumentException("There is no layout for " + trackId, "trackId");
        const Spline loop = LoopOfLength(road->SplineLenght());
        track.Spline = Engine::Templates::Parse(SplineText(loop));
        track.Attributes = Engine::Templates::Parse(AttributesText(loop, *road));
        track.Visual = Engine::Templates::Parse("<TrackVisual/>");
        LayGround(loop);
    }
    co_return Tavren::Services::TrackObjectResources{track.Spline.get(), track.Attributes.get(), track.Visual.get()};
}
