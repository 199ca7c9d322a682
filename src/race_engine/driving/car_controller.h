#pragma once

#include <optional>

#include "engine/physics/rigidbody.h"

namespace Tumble {

class CarMainScript;
class CarSoundsController;
class Race_Manager;

// Moves the car's body. A car never slides: it goes where it looks. What looks like a drift is its model, turned by
// the bend ahead. Nitro adds to its speed for as long as it is held.
//
// Speeds are world units a second.
class CarController final : public Engine::Behaviour {
public:
    CarController();
    ~CarController() override;
    void Initialize(Race_Manager& raceManager, CarMainScript& car);
    void SetSoundController(CarSoundsController& controller);
    void StartRace();
    void CarFinished();
    void FullStopOnFinish();

    // Does nothing while nitro is held.
    void StartNitro(bool superNitro);
    void StopNitro() { NitroInput = false; }

    // --- set by the car's other parts
    float MaxSpeed = 0.0f;
    float Acceleration = 0.0f;           // a second
    float Path_SpeedMult = 1.0f;         // what the road allows here
    std::optional<float> FollowedSpeed;  // of a car ahead that can't be passed
    float SteeringInput = 0.0f;          // degrees to where the car should go, right is positive
    float Drift_Mult = 1.0f;             // by surface
    float FinishDrift_Angle = 0.0f;      // degrees, behind the finish
    Engine::Vector3 ProjectorVector;     // from the middle of the road to the car
    bool TrackLimit_B = true;            // the road is narrow here
    bool NitroInput = false;             // nitro is held

    // --- what comes of it
    float ThisSpeed() const { return _thisSpeed; }
    float ThisSpeedRatio() const { return _thisSpeedRatio; }  // of the top speed
    Engine::Vector3 Velocity() const { return _velocity; }
    Engine::Vector3 LocalVelocity() const { return _localVelocity; }  // in the car's own axes
    Engine::Vector3 LocalVelocityOpposite() const { return -_localVelocity; }
    bool IsUsingNitro() const { return _isUsingNitro; }  // also while it fades
    Engine::Rigidbody& Body() const { return *_rb; }

private:
    void OnPhysicsStep() override;
    void OnTriggerEnter(Engine::Collider& other) override;
    void OnTriggerExit(Engine::Collider& other) override;
    void OnCollisionEnter(const Engine::Contact& contact) override;

    void AlignWithGround(float seconds);
    void ChangeVelocity(float newSpeed);
    void Steer(float seconds);
    void HoldTopSpeed(float seconds);
    void KeepOnRoad();
    void UpdateBreakLights();
    void UpdateDrift(float seconds);
    void UpdateRivalNitro(float seconds);
    void ShowSpeedDebug();
    Engine::Routine ChangeDriftThreshold();
    Engine::Routine ShowFakeNitro();
    Engine::Routine RunNitro(bool superNitro);
    void ApplyNitro(float speed, float acceleration, float ratio);
    void ShowNitro(bool superNitro, bool isOn);

    VALUE(float, _rotationLerp, 8.0f);                   // a second, towards the slope of the ground
    VALUE(float, _driftAngle_Mult, 14.0f);               // degrees for a degree of bend in a step
    VALUE(float, _driftAngle_Lerp, 4.0f);                // a second
    VALUE(float, _driftAngle_MinVisualThreshold, 8.0f);  // degrees from which on a drift shows
    VALUE(float, _driftAngle_MaxVisualThreshold, 14.0f);
    VALUE(float, _driftAngle_VisualLerp_In, 5.0f);  // a second
    VALUE(float, _driftAngle_VisualLerp_Out, 4.0f);
    VALUE(float, _maxDriftAngle, 35.0f);
    VALUE(float, _uphillBoostMinSpeed, 4.0f);
    VALUE(bool, _centrifugalDebug_B, false);  // shows the speed over the car, coloured by how much it slides
    VALUE(float, _centrifugalMul, 1.0f);
    VALUE(float, _nitroStartTime, 0.3f);  // seconds
    VALUE(float, _nitroEndTime, 0.6f);
    VALUE(float, _nitroAddSpeed, 1.2f);
    VALUE(float, _nitroAddAcceleration, 5.0f);
    VALUE(float, _superNitroAddSpeed, 2.0f);
    VALUE(float, _superNitroAddAcceleration, 8.0f);

    Engine::Handle<Race_Manager> _raceManager;
    CarMainScript* _car = nullptr;
    Engine::Rigidbody* _rb = nullptr;
    Engine::Handle<CarSoundsController> _sounds;

    Engine::Quaternion _rotation;  // where it is turned to in this step
    Engine::Vector3 _transformFwd;
    Engine::Vector3 _velocity;
    Engine::Vector3 _localVelocity;
    float _thisSpeed = 0.0f;
    float _thisSpeedRatio = 0.0f;
    float _thisMaxSpeed = 0.0f;        // falls no faster than the car can slow down
    float _previous_ThisSpeed = 0.0f;  // at the last change of the brake lights
    float _drift_CalculatedAngle = 0.0f;
    float _drift_VisualAngle = 0.0f;
    float _driftAngle_VisualThreshold = 0.0f;
    bool _isDrifting = false;
    bool _isAccelerating = false;
    bool _isBreaking = false;
    bool _uphillBoost_B = false;
    bool _carFinished = false;

    Engine::RoutineHandle _nitroRun;
    float _nitroSpeed = 0.0f;
    float _nitroAcceleration = 0.0f;
    float _nitroTime = 0.0f;
    bool _isUsingNitro = false;
    bool _fakeBotsNitro_B = false;
};

}
