/*
 * Moves the links of a track and lays the track on the ground. The links never travel all the way
 * round: each slides from its own resting place to the next one's, and then the ratio wraps and
 * the slide begins again. Physics steps advance the ratio, and late steps redraw the links between
 * two steps. Buff and Debuff only choose the ground points that the next physics step uses.
 */
#include "race_engine/vehicles/tank_track_controller.h"

#include "engine/scene/smooth_steps.h"

namespace Tumble {

BEHAVIOUR(TankTrackController)

using namespace Engine;

namespace {
constexpr float SprocketTurn = 72.0f;  // degrees for each link
}

void TankTrackController::CachePoints() {
    // The resting places have to be taken before the first UpdateTrack, which overwrites the
    // links' own. Clearing first keeps one entry for each link if this runs again.
    _tracksLocalPoss.clear();
    _tracksLocalRots.clear();
    for (const SceneObject* link : tracks) {
        _tracksLocalPoss.push_back(link->LocalPosition());
        _tracksLocalRots.push_back(link->LocalRotation());
    }
}

void TankTrackController::Initialize() {
    _tracksDefaultScale = trackScaler->LocalScale();
}

void TankTrackController::ExternalFixedUpdate(float step) {
    _way = speedMult * step;
    _trackRatio += _way;
    // From 0.1, a way of -0.2 gives -0.1, which wraps to 0.9. One addition is enough while a step
    // covers less than a whole link.
    if (_trackRatio < 0.0f) _trackRatio += 1.0f;
    UpdateTrack(_trackRatio);
    PlaceTrackOnGround();
}

// It is seen between the last two steps, as its car is.
void TankTrackController::OnLateStep() {
    // With a ratio of 0.3, a last way of -0.2 and a share of 0.25, this shows 0.3 + 0.15 = 0.45.
    // Repeat is needed because the sum can pass 1 just after a wrap.
    UpdateTrack(Repeat(_trackRatio - _lastWay * (1.0f - SmoothSteps::Share()), 1.0f));
}

void TankTrackController::UpdateTrack(float ratio) {
    const std::size_t count = tracks.size();
    for (std::size_t i = 0; i < count; ++i) {
        // The last link heads for the first one's place, which closes the loop.
        const std::size_t next = (i + 1) % count;
        tracks[i]->SetLocalPosition(Lerp(_tracksLocalPoss[i], _tracksLocalPoss[next], ratio));
        tracks[i]->SetLocalRotation(Nlerp(_tracksLocalRots[i], _tracksLocalRots[next], ratio));
    }
    for (SceneObject* sprocket : {wheelFwd.Get(), wheelBwd.Get()})
        sprocket->SetLocalAngles({ratio * SprocketTurn, -180.0f, 0.0f});
}

void TankTrackController::PlaceTrackOnGround() {
    // Both points are set together in Buff and Debuff, so checking one covers the other.
    if (!_groundPointFwd) return;
    const Vector3 front = _groundPointFwd->Position();
    const Vector3 back = _groundPointBwd->Position();
    Object().SetPosition((front + back) * 0.5f);
    Object().SetRotation(Quaternion::LookRotation(back - front));
}

void TankTrackController::Buff() {
    _groundPointFwd = groundPointBuffFwd.Get();
    _groundPointBwd = groundPointBuffBwd.Get();
}

void TankTrackController::Debuff() {
    _groundPointFwd = groundPointDebuffFwd.Get();
    _groundPointBwd = groundPointDebuffBwd.Get();
}

void TankTrackController::UpdateTrackScale(float scaleRatio) {
    trackScaler->SetLocalScale(Lerp(_tracksDefaultScale, tracksMaxScale.Get(), trackScaleCurve->Evaluate(scaleRatio)));
}

}
