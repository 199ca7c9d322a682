#include "race_engine/vehicles/tank_track_controller.h"

namespace Tumble {

BEHAVIOUR(TankTrackController)

using namespace Engine;

namespace {
constexpr float SprocketTurn = 72.0f;  // degrees for each link
}

void TankTrackController::CachePoints() {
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
    _trackRatio += speedMult * step;
    if (_trackRatio < 0.0f) _trackRatio += 1.0f;
    UpdateTrack();
    PlaceTrackOnGround();
}

void TankTrackController::UpdateTrack() {
    const std::size_t count = tracks.size();
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t next = (i + 1) % count;
        tracks[i]->SetLocalPosition(Lerp(_tracksLocalPoss[i], _tracksLocalPoss[next], _trackRatio));
        tracks[i]->SetLocalRotation(Nlerp(_tracksLocalRots[i], _tracksLocalRots[next], _trackRatio));
    }
    for (SceneObject* sprocket : {wheelFwd.Get(), wheelBwd.Get()})
        sprocket->SetLocalAngles({_trackRatio * SprocketTurn, -180.0f, 0.0f});
}

void TankTrackController::PlaceTrackOnGround() {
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
