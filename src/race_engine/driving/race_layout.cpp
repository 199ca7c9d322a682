/*
 * Places objects by a share of the spline and a sideways offset, then sets them on the track
 * surface with a downward ray. PlaceFinishPositions fills a left and a right queue, from which
 * GetFinishPosition later hands out places, so it has to run first. The finish line is placed
 * hidden and appears when CheckFinishLineSwitch swaps it for the starting grid.
 */
#include "engine/core/format.h"
#include "engine/physics/physics.h"
#include "race_engine/driving/race_manager.h"

// What stands on the road: the grid, the finish line, the cars' places behind it, and the fireworks.
namespace Tumble {

using namespace Engine;

namespace {
constexpr float GroundRayHeight = 1.0f;
constexpr float GroundRayLength = 2.0f;
constexpr LayerMask TrackLayers = MaskOf(Layer::Road, Layer::Ground);
constexpr float BehindFinish = 0.75f;       // from the line to the nearest place behind it
constexpr float SwitchFinishLineAt = 0.5f;  // of the player's race
}

bool Race_Manager::PlaceOnGround(SceneObject& transform, Vector3 position, Vector3 forward) const {
    // The ray starts one unit above the position and ends one unit below it. When it misses, the
    // object keeps the given position and the rotation it already had.
    const std::optional<RayHit> ground =
        Physics::Raycast(position + Vector3::Up() * GroundRayHeight, -Vector3::Up(), GroundRayLength, TrackLayers);
    transform.SetPosition(ground ? ground->Point : position);
    if (ground)
        transform.SetRotation(Quaternion::LookRotation(ProjectOnPlane(forward, ground->Normal), ground->Normal));
    return ground.has_value();
}

Race_Manager::GridSlot Race_Manager::PlaceTransformOnSpline(SceneObject& transform, float tempPercent, float xOffset,
                                                            float zOffset) {
    const float percent = tempPercent + zOffset;
    // Rounding down also works before the start: 1.02 becomes lap 1 at 0.02, and -0.03 becomes lap
    // -1 at 0.97.
    const int laps = int(std::floor(percent));
    const SplineSample sample = _spline->Evaluate(percent - float(laps));
    // Only the heading is taken from the spline; the tilt comes from the ground.
    transform.SetRotation(Quaternion::Euler({0.0f, sample.Rotation().EulerAngles().Y, 0.0f}));
    PlaceOnGround(transform, sample.Position + sample.Right() * xOffset, transform.Forward());
    transform.SetActive(true);
    return {sample.Percent, laps};
}

void Race_Manager::PlaceFinishLine() {
    if (!_finishLine) return;
    const SplineSample sample = _spline->Evaluate(_finishPercent);
    _finishLine->SetRotation(sample.Rotation());
    PlaceOnGround(*_finishLine, sample.Position, sample.Forward);
    _finishLine->SetActive(false);
}

// Half way round, when hardly anybody sees either of them.
void Race_Manager::CheckFinishLineSwitch() {
    if (_switchedFinishLine || PlayerProgressProperty.Value() < SwitchFinishLineAt) return;
    _switchedFinishLine = true;
    if (_finishLine) _finishLine->SetActive(true);
    _startPositionsParent->SetActive(false);
}

void Race_Manager::PlaceFinishPositions() {
    const float step = _finishOffsets_Z / _splineLength;
    // PlaceTransformOnSpline adds one more step, so the last place lands exactly BehindFinish past
    // the line. With four cars and a step of -0.01 the places lie 0.03, 0.02, 0.01 and 0 beyond
    // that point.
    float percent = _finishPercent + BehindFinish / _splineLength - step * float(_raceData.CarCount);
    float offsetX = _finishOffsets_X;
    for (int i = 0; i < _raceData.CarCount; ++i, offsetX = -offsetX) {
        const Ref<SceneObject> place =
            SceneObject::Create(Format("FinishPosition_{0}", i), _finishPositions_Parent.Get());
        PlaceTransformOnSpline(*place, percent, offsetX, step);
        (offsetX < 0.0f ? _finishPositionsLeft : _finishPositionsRight).push_back(place);
        percent += step;
    }
}

SceneObject& Race_Manager::GetFinishPosition() {
    // The fuller side gives the next place, the right one on a tie, so both empty evenly. If the
    // chosen side is empty, the other is too.
    auto& side =
        _finishPositionsLeft.size() > _finishPositionsRight.size() ? _finishPositionsLeft : _finishPositionsRight;
    if (side.empty()) throw InvalidOperationException("Every place behind the finish is taken.");
    SceneObject& place = *side.front();
    side.pop_front();
    return place;
}

void Race_Manager::PlaceFireworks() {
    const float step = std::fabs(_finishOffsets_Z) / _splineLength;
    // Starting one step early and adding two puts the rows 1, 3, 5 and so on steps past the line.
    float percent = _finishPercent - step;
    for (SceneObject* row : _fireworksRaws) {
        PlaceTransformOnSpline(*row, percent, 0.0f, 2.0f * step);
        percent += 2.0f * step;
    }
}

}
