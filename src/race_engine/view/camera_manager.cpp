/*
 * Places two anchors for the camera, one to follow and one to look at, along the car's smoothed
 * direction. Each physics step first works out how far the view is drawn back, from the nitro
 * pulse and from being hunted, then sets offsets and damping by it, and moves the anchors last. It
 * stays disabled from waking until Initialize has given it a car.
 */
#include "race_engine/view/camera_manager.h"

#include "engine/scene/world.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_visuals_script.h"

namespace Tumble {

BEHAVIOUR(CameraManager)

using namespace Engine;

namespace {
constexpr float LastStretch = 0.85f;  // of the race
constexpr float DrawBackTime = 1.2f;  // seconds to draw back, and to come close again
}

CameraManager::CameraManager() = default;
CameraManager::~CameraManager() = default;

void CameraManager::OnWake() {
    SetEnabled(false);
}

void CameraManager::Initialize(CarMainScript& playerCar) {
    _cameraPos_Offset = _defaultPos_Offset;
    _cameraLook_Offset = _defaultLook_Offset;
    _defaultDamping = _cinFollow->Damping();
    _car = playerCar;
    SceneObject& seen = *playerCar.CarVisuals_Script->CarContainer_Tr;
    _cinFollow->SetCenter(seen);
    _cameraFollow_Tr->StayWith(*seen.Get<SmoothSteps>());
    _cameraLook_Tr->StayWith(*seen.Get<SmoothSteps>());
    // One number is enough because the scale is written back equal on the three axes; only X is
    // read.
    if (_emojisController_Tr) _emojisDefaultSize = _emojisController_Tr->LocalScale().X;
    // The anchors are put in place before the jumps, so that the view starts there and does not
    // glide in from where they stood.
    UpdateCameraTrs();
    _cameraFollow_Tr->Jump();
    _cameraLook_Tr->Jump();
    _cinFollow->Jump();
    SetEnabled(true);
}

void CameraManager::OnPhysicsStep() {
    if (!_car) return;
    // It stays drawn back while the car leads, and on the last stretch: there the hunters are to be seen.
    const float progress = _car->CarProgress();
    // At progress 0.5 only the leader counts as hunted, at 0.9 any place does. From 1 on nobody
    // does, so the view comes close again after the finish.
    const bool isHunted = progress < 1.0f && (progress >= LastStretch || _car->CarPlace == 0);
    // With a step of 0.02 seconds the ratio moves by 0.02 / 1.2, about 0.017, so the whole way
    // takes some 60 steps and a brief change of place moves the view only a little.
    _huntedRatio = MoveTowards(_huntedRatio, isHunted ? 1.0f : 0.0f, Time::PhysicsStep() / DrawBackTime);
    // Has to run before the anchors are placed, as it sets the offsets they use.
    SetNitroEffect();
    UpdateCameraTrs();
}

void CameraManager::UpdateCameraTrs() {
    const Vector3 position = _car->Object().Position();
    const Vector3 forward = _car->Object().Forward();
    // Each step takes over only a small share of the new direction, 0.02 with steps of 0.02
    // seconds, so the camera swings round after the car in a bend. The height is dropped so that
    // slopes do not tip the anchors up or down.
    _previousCarForward =
        Lerp(_previousCarForward, Vector3{forward.X, 0.0f, forward.Z}.Normalized(), Time::PhysicsStep());
    _cameraLook_Tr->Object().SetPosition(position + _previousCarForward * _cameraLook_Offset);
    _cameraFollow_Tr->Object().SetPosition(position + _previousCarForward * _cameraPos_Offset);
}

void CameraManager::ComeClose() {
    if (_comingClose) _comingClose->Play();
}

// --- nitro

void CameraManager::StartNitro() {
    if (_nitroInput) return;
    _pulse.Stop();
    _pulse = StartRoutine(Pulse());
}

// Up and at once down again. One that begins on the way down goes up from there. It goes by steps, as the anchors do.
Routine CameraManager::Pulse() {
    _nitroInput = true;
    for (float timer = _nitroRatio * _nitroStartTime; timer < _nitroStartTime;) {
        timer += Time::PhysicsStep();
        _nitroRatio = timer / _nitroStartTime;
        co_await NextPhysicsStep();
    }
    // The last step can overshoot: with a start time of 0.25 and steps of 0.02 seconds the timer
    // ends at 0.26, a ratio of 1.04. This brings it back to exactly 1, as the last line does for
    // 0.
    _nitroRatio = 1.0f;
    for (float timer = _nitroEndTime; timer > 0.0f;) {
        timer -= Time::PhysicsStep();
        _nitroRatio = timer / _nitroEndTime;
        co_await NextPhysicsStep();
    }
    _nitroRatio = 0.0f;
}

void CameraManager::SetNitroEffect() {
    // The stronger of the two wins and they are not added: a pulse at 0.4 changes nothing while
    // the hunted ratio is 1. The clamp keeps a curve that swings beyond 0 to 1 from carrying the
    // view past its targets.
    const float share = std::max(Clamp01(_nitroCurve->Evaluate(_nitroRatio)), _huntedRatio);
    _cameraPos_Offset = Lerp(_defaultPos_Offset, _targetPos_Offset, share);
    _cameraLook_Offset = Lerp(_defaultLook_Offset, _targetLook_Offset, share);
    _cinFollow->SetDamping(Lerp(_defaultDamping, _targetDamping, share));
    if (_emojisController_Tr)
        _emojisController_Tr->SetLocalScale(Vector3::One() * Lerp(_emojisDefaultSize, _emojisTargetSize, share));
}

}
