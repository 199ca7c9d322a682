/*
 * Builds a small copy of the track's spline and moves one marker along it for each car.
 * InitMinimap has to come first: BuildMesh centres and scales the copy, its result sizes the
 * markers and lines, and PlaceCars lists the markers in the order of the cars. After that
 * UpdateMinimap only sets percents, pairing marker and car by index.
 */
#include "race_engine/view/minimap.h"

#include "engine/scene/template.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_path_finder.h"
#include "race_engine/tracks/track_elements.h"

namespace Tumble {

BEHAVIOUR(Minimap)

using namespace Engine;

namespace {
constexpr int OutlinePoints = 200;
constexpr float MarkHeight = 0.4f;  // of one rival above the one before; each keeps its rim where they are close

void Enlarge(SceneObject& object, float factor) {
    object.SetLocalScale(object.LocalScale() * factor);
}
}

Minimap::Minimap() = default;
Minimap::~Minimap() = default;

void Minimap::InitMinimap(const Tavren::Services::TrackSpline& trackSpline, const Cars& cars, float startPercent,
                          float finishPercent, int playerIndex) {
    // What stands on the miniature has the same size on every track.
    const float unit = 1.0f / BuildMesh(trackSpline);
    PlaceCars(int(cars.size()), playerIndex, unit * trackSpline.MinimapCarsScaleMul);
    for (SplinePositioner* line : {_startLine_SP.Get(), _finishLine_SP.Get()})
        Enlarge(line->Object(), unit * trackSpline.MinimapStartFinishLineScaleMul);
    _startLine_SP->SetPercent(startPercent);
    _finishLine_SP->SetPercent(finishPercent);
    UpdateMinimap(cars);
}

float Minimap::BuildMesh(const Tavren::Services::TrackSpline& trackSpline) {
    std::vector<SplinePoint> points = trackSpline.Spline->Points(Space::Local);
    // Measured along the curve, from 0 to 0.995, since it can bulge out beyond the points that
    // define it.
    const Spline curve(points, true);
    Bounds outline;
    for (int i = 0; i < OutlinePoints; ++i)
        outline.Add(curve.Position(float(i) / float(OutlinePoints)));
    // In the middle of its corner, wherever the track lies in its own world.
    for (SplinePoint& point : points)
        point.Transform(Matrix4::Place(-outline.Center(), {}, Vector3::One()));
    _minimap_SC->SetPoints(std::move(points), Space::Local);

    // With a _trackSize of 70, an outline of 140 by 100 gives 0.5, and InitMinimap makes up for it
    // with a factor of 2 on markers and lines. The 1.0f keeps an outline without extent from
    // dividing by zero.
    const float fit = _trackSize / std::max({outline.Size().X, outline.Size().Z, 1.0f});
    Enlarge(*_minimap_Tf, fit * trackSpline.PreScaleMul);
    SplineMeshChannel& road = *_minimap_SM->Channels().at(0);
    road.SetMeshScale(Scale(road.MeshScale(), trackSpline.MeshScaleMul));
    _minimap_SM->Rebuild();
    _minimap_SM->SetEnabled(false);
    // Comes after Rebuild, so this factor isn't in place yet while the road is built. Like
    // PreScaleMul, it is left out of the result, so the markers aren't corrected for it.
    Enlarge(*_minimap_Tf, trackSpline.PostScaleMul);
    return fit;
}

void Minimap::PlaceCars(int carsAmount, int playerIndex, float scale) {
    for (int i = 0; i < carsAmount; ++i) {
        Ref<SplinePositioner> marker = *_playerMarker;
        if (i != playerIndex) {
            marker = _rivalMarker.Copy(_minimap_Tf.Get());
            marker->SetSpline(_minimap_SC.Get());
            // Raises the first child and not the marker, whose own place comes from the spline.
            // Car 3 gets 0.4 * 3 = 1.2. The template needs at least one child.
            marker->Object().Children().front()->SetLocalPosition(Vector3::Up() * (MarkHeight * float(i)));
        }
        Enlarge(marker->Object(), scale);
        _carsOnMinimap_SPs.push_back(marker);
    }
}

void Minimap::UpdateMinimap(const Cars& cars) {
    // Before InitMinimap there are no markers, and nothing happens; cars beyond the last marker
    // are left out.
    for (std::size_t i = 0; i < std::min(cars.size(), _carsOnMinimap_SPs.size()); ++i)
        _carsOnMinimap_SPs[i]->SetPercent(cars[i]->CarPathFinder->Current_Percent());
}

}
