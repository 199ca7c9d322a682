#pragma once

#include "engine/motion/animation_player.h"
#include "engine/motion/curve.h"
#include "engine/scene/smooth_steps.h"
#include "engine/stage/camera.h"

namespace Tumble {

class CarMainScript;

// Leads the race's camera: moves the two anchors that the rig follows and looks at along the player's car, and pulls
// them apart for a moment when nitro sets in.
class CameraManager final : public Engine::Behaviour {
public:
    CameraManager();
    ~CameraManager() override;
    // From here on it follows the car.
    void Initialize(CarMainScript& playerCar);
    // Does nothing while nitro is held. The effect takes its own time, however long that is.
    void StartNitro();
    void StopNitro() { _nitroInput = false; }
    // The car has arrived, and is seen from near.
    void ComeClose();

    FIELD(Engine::SceneObject, This_Camera_Tr);  // signs above the cars turn to it

private:
    void OnWake() override;
    void OnPhysicsStep() override;
    void UpdateCameraTrs();
    Engine::Routine Pulse();
    void SetNitroEffect();

    FIELD(Engine::CameraRig, _cinFollow);
    FIELD(Engine::SmoothSteps, _cameraFollow_Tr);
    FIELD(Engine::SmoothSteps, _cameraLook_Tr);
    OPTIONAL_FIELD(Engine::SceneObject, _emojisController_Tr);  // grows with the distance
    OPTIONAL_FIELD(Engine::AnimationPlayer, _comingClose);

    // The anchors' places along the car's way, and the rig's damping; each at rest and at full effect.
    VALUE(float, _defaultPos_Offset, 0.0f);
    VALUE(float, _targetPos_Offset, -0.5f);
    VALUE(float, _defaultLook_Offset, 2.0f);
    VALUE(float, _targetLook_Offset, 3.0f);
    VALUE(Engine::Vector3, _targetDamping, {0.2f, 0.2f, 0.2f});
    VALUE(float, _emojisTargetSize, 1.2f);
    VALUE(float, _nitroStartTime, 0.4f);  // seconds
    VALUE(float, _nitroEndTime, 1.2f);
    VALUE(Engine::Curve, _nitroCurve, Engine::Curve::Linear());

    Engine::Handle<CarMainScript> _car;
    Engine::Vector3 _previousCarForward;  // smoothed, level; it grows from nothing, so that the camera draws back
    float _cameraPos_Offset = 0.0f;
    float _cameraLook_Offset = 0.0f;
    Engine::Vector3 _defaultDamping;
    float _emojisDefaultSize = 1.0f;
    bool _nitroInput = false;  // nitro is held
    float _nitroRatio = 0.0f;
    float _huntedRatio = 0.0f;
    Engine::RoutineHandle _pulse;
};

}
