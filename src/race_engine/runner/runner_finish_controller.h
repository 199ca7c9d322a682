#pragma once

#include "engine/motion/curve.h"
#include "engine/scene/object.h"
#include "race_engine/runner/finish_chest_behaviour.h"

namespace Tumble {

class PilotController;

// Takes the car out of the player's hands: it drifts to its rest beside the podium, the camera goes round it, and the
// chest bursts open.
class RunnerFinishController final : public Engine::Behaviour {
public:
    void StartFinishDrift(PilotController& pilot);

private:
    void OnWake() override { SetEnabled(false); }
    void OnPhysicsStep() override;

    FIELD(FinishChestBehaviour, _finishChestBehaviour);
    FIELD(Engine::SceneObject, _cameraFollowerTr);  // the camera's anchors, and where they go
    FIELD(Engine::SceneObject, _cameraLookTr);
    FIELD(Engine::SceneObject, _cameraFollowerTargetTr);
    FIELD(Engine::SceneObject, _cameraLookTargetTr);
    FIELD(Engine::SceneObject, _driftTr);  // carries the car
    FIELD(Engine::SceneObject, _finishPoint);
    VALUE(float, _finishRatio, 0.0f);  // of the drift; where it begins
    VALUE(float, _moveSpeed, 0.7f);    // of the ratio, a second
    VALUE(Engine::Curve, _moveCurve, Engine::Curve::Linear());
    VALUE(Engine::Curve, _rotationCurve, Engine::Curve::Linear());
    VALUE(float, _finishXOffset, 0.8f);  // metres from the middle of the podium
    VALUE(float, _finishAngle, 90.0f);

    Engine::Vector3 _cameraFollowerDefault;
    Engine::Vector3 _cameraLookDefault;
    Engine::Vector3 _startPos;
    float _finishDriftSide = 1.0f;
};

}
