/*
 * Moves the car and the camera from where they are to their places at the finish, one physics step
 * at a time. StartFinishDrift picks the side, notes the starting positions and enables the
 * behaviour. OnPhysicsStep then drives everything from _finishRatio, and at 1 opens the chest and
 * disables itself.
 */
#include "race_engine/runner/runner_finish_controller.h"

#include "engine/scene/world.h"
#include "race_engine/car/pilot_controller.h"

namespace Tumble {

BEHAVIOUR(RunnerFinishController)

using namespace Engine;

void RunnerFinishController::StartFinishDrift(PilotController& pilot) {
    // To the other side than the one it comes on.
    _finishDriftSide = Object().PointToLocal(_driftTr->Position()).X > 0.0f ? -1.0f : 1.0f;
    const Vector3 rest = _finishPoint->LocalPosition();
    // A car that comes on at X = 0.5 has side -1 and rests at -0.8.
    _finishPoint->SetLocalPosition({_finishXOffset * _finishDriftSide, rest.Y, rest.Z});
    _cameraFollowerDefault = _cameraFollowerTr->Position();
    _cameraLookDefault = _cameraLookTr->Position();
    const Vector3 view = _cameraFollowerTargetTr->LocalPosition();
    _cameraFollowerTargetTr->SetLocalPosition({-view.X * _finishDriftSide, view.Y, view.Z});
    _startPos = _driftTr->Position();
    pilot.ReverseHelmetTilt();
    SetEnabled(true);
}

void RunnerFinishController::OnPhysicsStep() {
    // The clamp ends the ratio at exactly 1. At 0.7 a second, the way from 0 takes about 1.4
    // seconds.
    _finishRatio = Clamp01(_finishRatio + _moveSpeed * Time::PhysicsStep());
    _driftTr->SetPosition(Lerp(_startPos, _finishPoint->Position(), _moveCurve.Get()(_finishRatio)));
    _driftTr->SetLocalAngles({0.0f, _rotationCurve.Get()(_finishRatio) * _finishAngle * _finishDriftSide, 0.0f});
    _cameraFollowerTr->SetPosition(Lerp(_cameraFollowerDefault, _cameraFollowerTargetTr->Position(), _finishRatio));
    _cameraLookTr->SetPosition(Lerp(_cameraLookDefault, _cameraLookTargetTr->Position(), _finishRatio));
    if (_finishRatio < 1.0f) return;
    _finishChestBehaviour->OpenChest();
    SetEnabled(false);
}

}
