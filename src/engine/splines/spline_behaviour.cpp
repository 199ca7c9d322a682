/*
 * Keeps splines in the scene and moves objects along them. Control points are stored in the
 * object's own space, while the curve is built from them in world space on demand and kept until a
 * value or the object's place changes. The positioner, the follower and the projector read that
 * curve, and the follower only advances a percent and leaves the placing to the positioner.
 */
#include "engine/splines/spline_behaviour.h"

#include "engine/scene/world.h"

namespace Engine {

BEHAVIOUR(SplineBehaviour)
BEHAVIOUR(SplinePositioner)
BEHAVIOUR(SplineFollower)
BEHAVIOUR(SplineProjector)

std::vector<SplinePoint> SplineBehaviour::Points(Space space) const {
    std::vector<SplinePoint> points = _points;
    SmoothHandles(points, _isClosed);
    if (space == Space::World)
        for (SplinePoint& point : points)
            point.Transform(Object().ToWorld());
    return points;
}

void SplineBehaviour::SetPoints(std::vector<SplinePoint> points, Space space) {
    if (space == Space::World) {
        const Matrix4 toLocal = Object().ToWorld().Inverse();
        for (SplinePoint& point : points)
            point.Transform(toLocal);
    }
    _points = std::move(points);
}

const Spline& SplineBehaviour::Curve() const {
    const std::uint32_t placeVersion = Object().PlaceVersion();
    // The curve lies in world space, so a move of the object makes it stale just as a changed
    // value does.
    if (_isDirty || _placeVersion != placeVersion) {
        _isDirty = false;
        _placeVersion = placeVersion;
        _curve.Set(Points(Space::World), _isClosed, _sampleRate, Object().Up());
    }
    return _curve;
}

void SplinePositioner::SetSpline(SplineBehaviour* spline) {
    _spline.Set(spline);
    Place();
}

void SplinePositioner::SetPercent(float percent) {
    _percent = percent;
    Place();
}

void SplinePositioner::Place() {
    if (!_spline) return;
    const SplineSample sample = _spline->Evaluate(_percent);
    const Vector3 offset = _placeOffset;
    Object().SetPosition(sample.Position + sample.Right() * offset.X + sample.Up * offset.Y +
                         sample.Forward * offset.Z);
    if (_isTurning) Object().SetRotation(sample.Rotation());
}

void SplineFollower::OnStep() {
    SplineBehaviour* spline = Spline();
    if (!spline) return;
    const float length = spline->Length();
    if (length <= 0.0f) return;
    // Dividing by the length turns units into a share: at speed 5 on 50 units, 0.02 seconds add
    // 0.002. A closed spline then takes 1.03 on to 0.03, an open one stops at 1.
    const float percent = Percent() + _speed * Time::Delta() / length;
    SetPercent(spline->IsClosed() ? Repeat(percent, 1.0f) : Clamp01(percent));
}

float SplineProjector::Project() {
    if (!_spline || !_target) return _percent;
    _percent = _spline->Curve().Project(_target->Position(), _percent);
    const SplineSample sample = _spline->Evaluate(_percent);
    Object().SetPosition(sample.Position);
    Object().SetRotation(sample.Rotation());
    return _percent;
}

}
