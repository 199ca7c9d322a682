/*
 * Works out the lean of a car's body from its sideways slip, eased over the physics steps.
 */
#include "race_engine/car/body_transform_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

using namespace Engine;

TransformState BodyTransformBehaviour::Move() {
    const Vector3 velocity = LocalVelocity();
    const float slide = velocity.Z != 0.0f ? std::fabs(velocity.X / velocity.Z) : 0.0f;
    // MaxTiltZAngle gives only its sign here and its size below. At -25, X 0.02 and Z 1 with a
    // linear curve, the target is 0.5 normally and -0.45 with a buff.
    const float side = _parameters.MaxTiltZAngle * velocity.X >= 0.0f ? 1.0f : -1.0f;
    const float target = side * _parameters.AnimationCurve(Clamp01(slide / MaxRelativeXVelocity)) *
                         (IsBuffActive() ? _parameters.BuffedTiltZMultiplier : _parameters.NormalTiltZMultiplier);
    // A step of 0.02 seconds covers 0.12 of the remaining distance.
    _visualNormalizedZTilt = Lerp(_visualNormalizedZTilt, target, Time::PhysicsStep() * BodyTiltInterpolation);

    const float tilt = _visualNormalizedZTilt;
    const float size = std::min(std::fabs(tilt), 1.0f);
    const Vector3 offset = _parameters.MaxTiltZOffset;
    TransformState state = StartState;
    // Added to the start state, so offsets don't pile up from step to step.
    state.LocalPosition += Vector3(-tilt * offset.X, size * offset.Y, size * offset.Z);
    state.LocalRotation =
        state.LocalRotation * Quaternion::AngleAxis(std::fabs(_parameters.MaxTiltZAngle) * tilt, Vector3::Forward());
    return state;
}

}
