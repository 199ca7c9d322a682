/*
 * Makes the parts of a track work in a scene: turns its spline round, lights the scenery for its
 * time of day, lets the preview road follow the scenery's own spline and measures how far a car is
 * from the middle.
 */
#include "race_engine/tracks/track_elements.h"

#include "engine/core/error.h"
#include "engine/scene/template.h"
#include "engine/splines/spline_mesh.h"

namespace Tavren::Services {

BEHAVIOUR(TrackSpline)
BEHAVIOUR(TrackVisual)
BEHAVIOUR(CarSplineProjector)

void TrackSpline::SetReverse(bool reverseTrack) {
    if (!reverseTrack) return;
    std::vector<Engine::SplinePoint> points = Spline->Points(Engine::Space::World);
    if (points.empty()) return;
    // Points 0, 1, 2, 3 become 0, 3, 2, 1, the same loop the other way. The handles of each point
    // must change places as well, or the curve would bend differently.
    std::ranges::reverse(points.begin() + 1, points.end());
    for (Engine::SplinePoint& point : points)
        std::swap(point.Handle1, point.Handle2);
    Spline->SetPoints(std::move(points), Engine::Space::World);
}

void TrackVisual::OnWake() {
    // In the order of DayTime, whose value is compared with the index.
    Engine::SceneObject* const lights[] = {_day.Get(), _night.Get(), _cloudy.Get(), _sunset.Get()};
    for (std::size_t i = 0; i < std::size(lights); ++i)
        if (lights[i]) lights[i]->SetActive(i == std::size_t(dayTime.Get()));
    // Comes after the lights, so scenery without a preview or a road is still lit.
    if (!RoadPreview || !_road) return;
    for (Engine::SplineMesh* mesh : RoadPreview->FindAll<Engine::SplineMesh>())
        mesh->SetSpline(_road->Spline.Get());
}

const Engine::Spline& TrackVisual::Road() const {
    if (!_road) throw Engine::InvalidOperationException("The scenery " + Object().Name() + " has no road.");
    return _road->Spline->Curve();
}

const RoadLimits& TrackVisual::Limits() const {
    if (!_attributes) throw Engine::InvalidOperationException("The scenery " + Object().Name() + " has no attributes.");
    return _attributes->Limits;
}

void TrackVisual::DisablePreview() {
    if (RoadPreview) RoadPreview->SetActive(false);
}

TrackConstructConfig::TrackConstructConfig(std::string trackId, const TrackObjectResources& resources)
    : Name(std::move(trackId)) {
    if (resources.Spline) Spline = Engine::Copy<TrackSpline>(resources.Spline);
    if (resources.Attributes) Attributes = Engine::Copy<RoadAttributes>(resources.Attributes);
    if (resources.Visual) Visual = Engine::Copy<TrackVisual>(resources.Visual);
}

Engine::Vector3 CarSplineProjector::Project() {
    // Must come first, since the way is measured from the place that this object moves to. Without
    // a target the result is a default vector.
    SplineProjector::Project();
    return Target() ? Target()->Position() - Object().Position() : Engine::Vector3();
}

}
