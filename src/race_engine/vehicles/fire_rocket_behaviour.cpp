/*
 * Makes a vehicle bob in the air and swings its four turbines in bends. InitializeBehaviour builds
 * the bobbing body behaviour from the race's parameters, and its Move adds a height to what the
 * base class computes. ExternalFixedUpdate turns the turbines independently of that.
 */
#include "race_engine/vehicles/fire_rocket_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(FireRocketBehaviour)

using namespace Engine;

namespace {
constexpr float WobbleInterpolation = 8.0f;  // a second
}

TransformState FireRocketBehaviour::CustomBodyTransformBehaviour::Move() {
    TransformState state = BodyTransformBehaviour::Move();
    const float seconds = Time::PhysicsStep();
    const Wobble& goal = IsBuffActive() ? _buffed : _normal;
    // Approaches the goal by a share of what is left, so that a change of buff blends in: a step
    // of 0.02 s covers 16 % of the difference.
    _current.Seconds = Lerp(_current.Seconds, goal.Seconds, seconds * WobbleInterpolation);
    _current.Height = Lerp(_current.Height, goal.Height, seconds * WobbleInterpolation);
    // Summed up step by step, so a changed duration alters the pace from here on without a jump in
    // the phase.
    _normalizedMoveTime += seconds / _current.Seconds;
    // The sine is shifted to 0 to 1, so the body never sinks below its base height. With a height
    // of 0.5 it starts at 0.25, peaks at phase 0.5 and is at 0 at phase 1.5.
    state.LocalPosition.Y += (std::sin(_normalizedMoveTime * Pi) + 1.0f) * 0.5f * _current.Height;
    return state;
}

void FireRocketBehaviour::InitializeBehaviour(CarUsePlace) {
    if (!Provider().HasRace() || !Provider().CarBody()) return;
    const UniqueParametersProvider::Race& race = Provider().InRace();
    _customBodyTransformBehaviour = std::make_unique<CustomBodyTransformBehaviour>(
        CustomBodyTransformBehaviour::Wobble{_maxVerticalWobble, _wobbleDuration},
        CustomBodyTransformBehaviour::Wobble{_maxBuffedVerticalWobble, _buffedWobbleDuration},
        TransformState::ReadFromTransform(*race.CarBody), race.BodyTransformBehaviourParameters,
        race.LocalVelocityFunction, race.IsBuffActiveFunction);
}

void FireRocketBehaviour::ExternalFixedUpdate(float, float turnsTiltRatio) {
    // A tilt of 0.25 swings the left turbines halfway and leaves the right ones back; from 0.5 on
    // the swing is full.
    const float left = Clamp01(2.0f * turnsTiltRatio);
    const float right = Clamp01(-2.0f * turnsTiltRatio);
    const Vector3 side = Quaternion::Euler(_maxSideTurbineRotation).EulerAngles();
    const Quaternion back = Quaternion::Euler(_maxBackTurbineRotation);
    const auto turn = [&](SceneObject& turbine, float& ratio, float target, float speed, float mirror) {
        ratio = Lerp(ratio, target, Time::PhysicsStep() * speed);
        turbine.SetLocalRotation(Nlerp(back, Quaternion::Euler({side.X, side.Y, side.Z * mirror}), ratio));
    };
    turn(*_frontLeftTurbine, _visualFrontLeftTiltRatio, left, FrontTurbinesInterpolation, 1.0f);
    turn(*_frontRightTurbine, _visualFrontRightTiltRatio, right, FrontTurbinesInterpolation, -1.0f);
    turn(*_backLeftTurbine, _visualBackLeftTiltRatio, left, BackTurbinesInterpolation, 1.0f);
    turn(*_backRightTurbine, _visualBackRightTiltRatio, right, BackTurbinesInterpolation, -1.0f);
}

}
