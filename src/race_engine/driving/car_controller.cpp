/*
 * Turns the steering, speed limits and nitro that other parts set into the velocity and rotation
 * of a rigid body, once in each physics step. OnPhysicsStep is a chain over _rotation, _velocity
 * and _thisSpeed: tilt to the ground, point the velocity forward, accelerate, steer, hold the top
 * speed, push back onto the road, and then write the result to the body. The nitro and drift
 * routines run beside it and reach it through the fields they change. The chain rests between
 * Initialize and StartRace and again after FullStopOnFinish.
 */
#include "race_engine/driving/car_controller.h"

#include "engine/core/random.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/car/car_stats_reader.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/car/pilot_controller.h"
#include "race_engine/driving/car_turns_detector.h"
#include "race_engine/driving/race_manager.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarController)

using namespace Engine;

namespace {
constexpr std::string_view BoostZoneTag = "Loading";

constexpr float MaxSteering = 45.0f;  // degrees
// A car turns by this many degrees a second for each degree of steering, from standing to fast.
constexpr float SlowTurn = 6.0f;
constexpr float FastTurn = 9.0f;
constexpr float FastTurnSpeed = 16.0f;
constexpr float MinTurnSpeed = 0.1f;
constexpr float SteeringShare = 180.0f;

constexpr float NarrowRoad = 1.15f;  // from the middle to where the car is pushed back
constexpr float WideRoad = 2.0f;
constexpr float PushBack = 6.0f;
constexpr float RisingInAir = 0.8f;  // what is left of it, so that cars don't fly off hilltops

constexpr float BreakLightsDeadBand = 0.25f;
constexpr float FinishDriftLerp = 7.0f;      // a second
constexpr float DriftHold = 2.0f;            // degrees by which a drift outlasts what began it
constexpr float DriftThresholdTime = 3.0f;   // seconds
constexpr float StraightDeltaRot = 0.5f;     // degrees in a step
constexpr float NitroNerf = 0.8f;            // lost until the finish
constexpr float RivalNitroMinTime = 1.0f;    // seconds
constexpr float RivalNitroMaxSlide = 0.25f;  // sideways speed
}

CarController::CarController() = default;
CarController::~CarController() = default;

void CarController::Initialize(Race_Manager& raceManager, CarMainScript& car) {
    _raceManager = raceManager;
    _car = &car;
    _rb = Object().Get<Rigidbody>();
    if (car.CarVariantScript->BreaksLights_GO) car.CarVariantScript->BreaksLights_GO->SetActive(false);
    if (car.CarVariantScript->SuperNitro_GO) car.CarVariantScript->SuperNitro_GO->SetActive(false);
    // Held kinematic and disabled until StartRace, so that neither physics nor OnPhysicsStep moves
    // the car before the start.
    _rb->SetKinematic(true);
    SetEnabled(false);
    StartRoutine(ShowFakeNitro());
    StartRoutine(ChangeDriftThreshold());
}

void CarController::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
    controller.StartEngine();
}

void CarController::StartRace() {
    _rb->SetKinematic(false);
    SetEnabled(true);
    _car->CarVariantScript->RaceStarted();
}

void CarController::CarFinished() {
    _carFinished = true;
    NitroInput = false;
}

void CarController::FullStopOnFinish() {
    _localVelocity = {};
    if (_car->CarVariantScript->BreaksLights_GO) _car->CarVariantScript->BreaksLights_GO->SetActive(false);
    SetEnabled(false);
    _rb->SetKinematic(true);
}

// --- driving

void CarController::OnPhysicsStep() {
    const float seconds = Time::PhysicsStep();
    AlignWithGround(seconds);
    // Read back from the body, so that whatever physics did to it since the last step is kept.
    _velocity = _rb->Velocity();
    // Must come before ChangeVelocity, which turns all level speed forward; afterwards the
    // sideways slide that UpdateRivalNitro tests would be gone.
    _localVelocity = _rotation.Inverse() * _velocity;
    ChangeVelocity(_velocity.Length());
    if (_centrifugalDebug_B) ShowSpeedDebug();
    _rb->SetAngularVelocity({});

    _thisSpeed = _velocity.Length() + Acceleration * seconds;
    if (_isUsingNitro) _thisSpeed += _nitroAcceleration * seconds;
    // The turn doesn't update _transformFwd, so the velocity follows the new heading one step
    // later.
    Steer(seconds);
    HoldTopSpeed(seconds);
    if (_car->UniqueVehicleBehaviour)
        _car->UniqueVehicleBehaviour->ExternalFixedUpdate(
            _thisSpeed, _car->PilotController ? _car->PilotController->HelmetTilt_X() : 0.0f);
    // Comes after the speed is held, because ChangeVelocity would turn the push forward again.
    KeepOnRoad();
    _rb->SetVelocity(_velocity);
    _rb->MoveRotation(_rotation);

    UpdateBreakLights();
    _thisSpeedRatio = MaxSpeed != 0.0f ? _thisSpeed / MaxSpeed : 0.0f;
    if (_sounds) _sounds->SetEngineSounds(Clamp01(_thisSpeedRatio));
    UpdateDrift(seconds);
    if (!_car->IsPlayerCar && !_carFinished) UpdateRivalNitro(seconds);
}

void CarController::AlignWithGround(float seconds) {
    const CarWheelEffectsController& wheels = *_car->CarWheelEffectsController;
    const Quaternion before = Object().Rotation();
    // With the default of 8 and steps of 0.02 seconds, the car tilts 16 percent of the remaining
    // way in a step. The cross product with its own right axis keeps the heading while it tilts.
    const Vector3 up = Lerp(wheels.TransformUp(), wheels.NewUp(), _rotationLerp * seconds);
    _rotation = Quaternion::LookRotation(Cross(before * Vector3::Right(), up), up);
    _transformFwd = _rotation * Vector3::Forward();
}

// The same height gained or lost, and the rest where the car looks.
void CarController::ChangeVelocity(float newSpeed) {
    // A standing car has no direction to scale, so it borrows the one it looks in; without this it
    // couldn't start.
    if (_velocity.SqrLength() < 1e-10f) _velocity = _transformFwd;
    _velocity = _velocity.Normalized() * newSpeed;
    const Vector3 forward = Vector3(_transformFwd.X, 0.0f, _transformFwd.Z).Normalized();
    // Sideways and backward motion count in full: (3, 0, 4) becomes (0, 0, 5) for a car that looks
    // along Z.
    const float level = std::hypot(_velocity.X, _velocity.Z);
    _velocity.X = forward.X * level;
    _velocity.Z = forward.Z * level;
    // Both calls in a step damp it, so a climb of 1 leaves the step at about 0.64, before any
    // change of speed.
    if (_car->CarWheelEffectsController->CarInAir() && _velocity.Y > 0.0f) _velocity.Y *= RisingInAir;
    _thisSpeed = _velocity.Length();
}

void CarController::Steer(float seconds) {
    // SteeringInput comes in as degrees and leaves as degrees a second, so it has to be set anew
    // before the next step. At speed 8 the factor is 7.5, and 10 degrees of steering turn the car
    // by 75 degrees a second.
    SteeringInput =
        Clamp(SteeringInput, -MaxSteering, MaxSteering) * Lerp(SlowTurn, FastTurn, _thisSpeed / FastTurnSpeed);
    _car->CarVisuals_Script->SetSteering(SteeringInput / SteeringShare);
    // Keeps a standing car from turning on the spot.
    if (std::fabs(_localVelocity.Z) > MinTurnSpeed)
        _rotation = _rotation * Quaternion::AngleAxis(SteeringInput * seconds, Vector3::Up());
}

void CarController::HoldTopSpeed(float seconds) {
    // Nitro is added after the road's multiplier, so bends don't weaken it, but FollowedSpeed caps
    // the sum.
    float pathMaxSpeed = MaxSpeed * Path_SpeedMult + (_isUsingNitro ? _nitroSpeed : 0.0f);
    if (FollowedSpeed) pathMaxSpeed = std::min(pathMaxSpeed, *FollowedSpeed);
    // The cap rises at once but falls by Acceleration: from 10 to 7 with an Acceleration of 5
    // takes 0.6 seconds.
    _thisMaxSpeed = std::max(pathMaxSpeed, _thisMaxSpeed - Acceleration * seconds);
    float target = std::min(_thisSpeed, _thisMaxSpeed);
    if (_uphillBoost_B && _thisSpeed <= _thisMaxSpeed) target = std::max(target, _uphillBoostMinSpeed.Get());
    ChangeVelocity(target);
}

void CarController::KeepOnRoad() {
    ProjectorVector.Y = 0.0f;
    const float distance = ProjectorVector.Length();
    const float limit = TrackLimit_B ? NarrowRoad : WideRoad;
    if (distance <= limit) return;
    // The part of the velocity that points away from the middle. The distance can't be zero here,
    // as it is above the limit.
    Vector3 outward = ProjectorVector * (Dot(_velocity, ProjectorVector) / (distance * distance));
    if (Dot(outward, ProjectorVector) <= 0.0f) return;
    if (outward.SqrLength() < 1.0f) outward = outward.Normalized();
    // Without slowing it down.
    Vector3 sideways = _rotation.Inverse() * outward;
    sideways.Z = 0.0f;
    // At 0.1 past the limit 0.6 of the outward speed is taken away; from about 0.17 on it is more
    // than all of it, which drives the car back in.
    _velocity -= _rotation * sideways * ((distance - limit) * PushBack);
}

void CarController::UpdateBreakLights() {
    // Compared with the speed at the last change, not in the last step, so slow braking adds up:
    // at 0.1 a step the lights react in the third.
    if (std::fabs(_thisSpeed - _previous_ThisSpeed) <= BreakLightsDeadBand) return;
    const bool isBreaking = _thisSpeed < _previous_ThisSpeed;
    _previous_ThisSpeed = _thisSpeed;
    if (isBreaking ? _isBreaking : _isAccelerating) return;
    _isBreaking = isBreaking;
    _isAccelerating = !isBreaking;
    if (_car->CarVariantScript->BreaksLights_GO) _car->CarVariantScript->BreaksLights_GO->SetActive(isBreaking);
    if (_isAccelerating) _car->CarVariantScript->TriggerEngineFire();
}

void CarController::ShowSpeedDebug() {
    const float slide = std::fabs(_localVelocity.X) * _centrifugalMul;
    _car->CarVisuals_Script->UpdateCarSpeedColor(slide < 0.2f   ? Color{0, 1, 0}
                                                 : slide < 0.4f ? Color{1, 1, 0}
                                                                : Color{1, 0, 0});
    _car->CarVisuals_Script->UpdateCarSpeed(_thisSpeed);
}

// --- drifting

void CarController::UpdateDrift(float seconds) {
    if (_carFinished) {
        _drift_VisualAngle = Lerp(_drift_VisualAngle, FinishDrift_Angle, FinishDriftLerp * seconds);
    } else {
        // Works in two stages: the calculated angle follows the bend smoothly, and the shown one
        // follows that once it passes the threshold. A bend of 1 degree a step aims at 14 degrees
        // by default.
        _drift_CalculatedAngle =
            Lerp(_drift_CalculatedAngle, _car->CarTurnsDetector->DeltaRot() * _driftAngle_Mult * Drift_Mult,
                 _driftAngle_Lerp * seconds);
        const float wanted = std::fabs(_drift_CalculatedAngle);
        if (wanted > _driftAngle_VisualThreshold && wanted > std::fabs(_drift_VisualAngle)) {
            _drift_VisualAngle = Lerp(_drift_VisualAngle, _drift_CalculatedAngle, _driftAngle_VisualLerp_In * seconds);
            if (!std::exchange(_isDrifting, true)) {
                // A drift that started above 10 then ends at 8 or below, so an angle hovering
                // around the threshold doesn't switch the skidding on and off.
                _driftAngle_VisualThreshold -= DriftHold;
                _car->CarWheelEffectsController->StartSkidding();
            }
        } else {
            // Also reached once the shown angle has caught up; the skidding then goes on until the
            // calculated angle falls to the threshold.
            _drift_VisualAngle = Lerp(_drift_VisualAngle, 0.0f, _driftAngle_VisualLerp_Out * seconds);
            if (wanted <= _driftAngle_VisualThreshold && std::exchange(_isDrifting, false))
                _car->CarWheelEffectsController->StopSkidding();
        }
        _drift_VisualAngle = Clamp(_drift_VisualAngle, -_maxDriftAngle, _maxDriftAngle);
    }
    _car->CarVisuals_Script->CarContainer_Tr->SetLocalAngles({0.0f, _drift_VisualAngle, 0.0f});
}

// Not every bend is taken in the same style.
Routine CarController::ChangeDriftThreshold() {
    while (true) {
        _driftAngle_VisualThreshold =
            SharedRandom::Between(_driftAngle_MinVisualThreshold, _driftAngle_MaxVisualThreshold);
        co_await GameSeconds(DriftThresholdTime);
        // Waiting for a straight keeps the threshold from being redrawn in mid-bend. The new value
        // also undoes what DriftHold took off.
        co_await Until([this] { return std::fabs(_car->CarTurnsDetector->DeltaRot()) < StraightDeltaRot; });
    }
}

// --- nitro

void CarController::StartNitro(bool superNitro) {
    if (NitroInput) return;
    // A run that is still fading is stopped, or its end would clear _isUsingNitro under the new
    // one.
    _nitroRun.Stop();
    _nitroRun = StartRoutine(RunNitro(superNitro));
}

// The later in the race, the weaker. A rival's is only shown.
void CarController::ApplyNitro(float speed, float acceleration, float ratio) {
    if (!_car->IsPlayerCar) return;
    _nitroSpeed = speed * ratio;
    _nitroAcceleration = acceleration * ratio;
}

Routine CarController::RunNitro(bool superNitro) {
    _nitroTime = 0.0f;
    NitroInput = true;
    _isUsingNitro = true;
    ShowNitro(superNitro, true);
    // Fixed for the whole run: 1 at a progress of 0, 0.6 at 0.5 and 0.2 at 1. By default a normal
    // nitro started half way adds 0.72 to the top speed.
    const float strength = 1.0f - NitroNerf * Clamp01(_car->CarProgress());
    const float speed = (superNitro ? _superNitroAddSpeed : _nitroAddSpeed) * strength;
    const float acceleration = (superNitro ? _superNitroAddAcceleration : _nitroAddAcceleration) * strength;
    for (float timer = 0.0f; timer < _nitroStartTime;) {
        timer += Time::Delta();
        ApplyNitro(speed, acceleration, std::min(timer / _nitroStartTime, 1.0f));
        co_await NextFrame();
    }
    // Needed where _nitroStartTime is zero and the loop doesn't run.
    ApplyNitro(speed, acceleration, 1.0f);
    co_await While([this] { return NitroInput; });
    ShowNitro(superNitro, false);
    for (float timer = _nitroEndTime; timer > 0.0f;) {
        timer -= Time::Delta();
        ApplyNitro(speed, acceleration, std::max(timer / _nitroEndTime, 0.0f));
        co_await NextFrame();
    }
    // Cleared after the fade, as the step leaves out the bonus without it.
    _isUsingNitro = false;
    // Done for a normal nitro too, since it may have replaced a super nitro before its fade ended.
    if (_car->CarVariantScript->SuperNitro_GO) _car->CarVariantScript->SuperNitro_GO->SetActive(false);
}

void CarController::ShowNitro(bool superNitro, bool isOn) {
    CarVariantScript& model = *_car->CarVariantScript;
    if (!superNitro) return isOn ? model.PlayNitro() : model.StopNitro();
    if (_sounds) isOn ? _sounds->StartSuperNitro() : _sounds->StopSuperNitro();
    if (isOn && model.SuperNitro_GO) model.SuperNitro_GO->SetActive(true);
    for (const Field<AnimationPlayer>* turbine : {&model.SuperNitroAnim_Left, &model.SuperNitroAnim_Right}) {
        if (!*turbine) continue;
        (*turbine)->Stop();
        (*turbine)->Play(isOn ? "NitroTurbine_Appear" : "NitroTurbine_Disappear");
    }
    for (const Field<Particles>* fire : {&model.WheelFirePS_Left, &model.WheelFirePS_Right})
        if (*fire) isOn ? (*fire)->Play() : (*fire)->Stop();
}

Routine CarController::ShowFakeNitro() {
    co_await GameSeconds(SharedRandom::Between(1.0f, 3.0f));
    while (true) {
        _fakeBotsNitro_B = true;
        co_await GameSeconds(SharedRandom::Between(0.75f, 1.25f));
        _fakeBotsNitro_B = false;
        co_await GameSeconds(SharedRandom::Between(3.0f, 5.0f));
    }
}

void CarController::UpdateRivalNitro(float seconds) {
    if (_isUsingNitro) _nitroTime += seconds;
    const CarStatsReader& stats = *_car->CarStats_Reader;
    const bool isWanted = (_fakeBotsNitro_B && stats.NormalCardBool()) || stats.HiCardBool();
    // Asked for again in each step while wanted, which StartNitro ignores as long as nitro is
    // held. Once unwanted, it is still kept for more than a second, so that it doesn't flicker.
    if (isWanted && std::fabs(_localVelocity.X) < RivalNitroMaxSlide)
        StartNitro(false);
    else if (_nitroTime > RivalNitroMinTime)
        NitroInput = false;
}

// --- what it meets

void CarController::OnTriggerEnter(Collider& other) {
    if (other.Object().Tag() == BoostZoneTag) _uphillBoost_B = true;
}

void CarController::OnTriggerExit(Collider& other) {
    if (other.Object().Tag() == BoostZoneTag) _uphillBoost_B = false;
}

void CarController::OnCollisionEnter(const Contact& contact) {
    if (contact.Other.Object().Layer() != Layer::Car || !_raceManager) return;
    if (VFX_Manager* effects = _raceManager->VFX_Manager()) effects->PlayCarCollisionPS(Object(), contact.Point);
    if (_sounds) _sounds->PlayCarCollision();
}

}
