#pragma once

#include "engine/motion/animation_player.h"

namespace Tumble {

class CarMainScript;

// Moves the pilot's helmet with the car, like a head on a spring, and lets the pilot look around now and then.
class PilotController final : public Engine::Behaviour {
public:
    PilotController();
    ~PilotController() override;
    void InitializeCore(CarMainScript& car);
    void Initialize(Engine::SceneObject& newParent);  // the seat
    void EnableHelmetLook();
    void DisableHelmetLook();
    float HelmetTilt_X() const { return _helmetTilt_X; }  // signed, grows with the bend
    void AddHelmetZRotation(float additionalHelmetZ) { _additionalHelmetZ = additionalHelmetZ; }  // for one step
    void ReverseHelmetTilt() { helmetTiltRotMult = -helmetTiltRotMult; }

private:
    void OnPhysicsStep() override;
    void RandomizeTuning();
    float TurnSinceLastStep();
    Engine::Routine LookAround();

    FIELD(Engine::SceneObject, helmetTr);
    OPTIONAL_FIELD(Engine::SceneObject, carRotationReadTr);  // gives the heading; the car's own object without one
    OPTIONAL_FIELD(Engine::AnimationPlayer, helmetLookAnimation);

    VALUE(float, helmetTiltRandom, 0.15f);   // no two pilots are alike
    VALUE(float, helmetTiltRotMult, 0.1f);   // for each degree of a turn
    VALUE(float, helmetTiltXMult, 1.0f);     // for what the helmet moves sideways
    VALUE(float, helmetTiltZMult, 1500.0f);  // for what it is accelerated
    VALUE(float, helmetSpringXMult, 0.3f);
    VALUE(float, helmetSpringZMult, 0.3f);
    VALUE(float, helmetSpringXLerp, 5.0f);  // a second
    VALUE(float, helmetSpringZLerp, 5.0f);
    VALUE(float, helmetTiltMaxXAngle, 40.0f);  // degrees, for a tilt of 1
    VALUE(float, helmetTiltXMax, 0.7f);
    VALUE(float, helmetTiltZMin, -30.0f);
    VALUE(float, helmetTiltZMax, 30.0f);

    Engine::Handle<CarMainScript> _car;
    bool _enableHelmetTilt = false;
    Engine::Vector3 _previousHelmetPos;
    Engine::Vector3 _previousFwd;
    float _previousDeltaZ = 0.0f;
    float _helmetTilt_X = 0.0f;
    float _helmetTilt_Z = 0.0f;
    float _helmetSpring_X = 0.0f;
    float _helmetSpring_Z = 0.0f;
    float _additionalHelmetZ = 0.0f;
    Engine::RoutineHandle _look;
};

}
