/*
 * Describes how a car's body is placed relative to its start state. Move asks the two functions
 * for the current velocity and buff state and returns a TransformState. It doesn't touch a scene
 * object itself: the caller has to pass the result to Apply.
 */
#pragma once

#include <functional>

#include "engine/motion/curve.h"
#include "engine/scene/object.h"

namespace Tumble {

// Asked each time the value is needed.
template <class T>
using DynamicValue = std::function<T()>;

// Holds values only and keeps no link to the node it was read from, so it can be changed freely
// before Apply writes it back.
struct TransformState {
    Engine::Vector3 LocalPosition;
    Engine::Quaternion LocalRotation;
    Engine::Vector3 LocalScale = Engine::Vector3::One();

    static TransformState ReadFromTransform(const Engine::SceneObject& node) {
        return {node.LocalPosition(), node.LocalRotation(), node.LocalScale()};
    }
    void Apply(Engine::SceneObject& node) const {
        node.SetLocalPosition(LocalPosition);
        node.SetLocalRotation(LocalRotation);
        node.SetLocalScale(LocalScale);
    }
};

// How a car's body moves on its wheels.
struct IBodyTransformBehaviour {
    virtual ~IBodyTransformBehaviour() = default;
    // Its place in this physics step.
    virtual TransformState Move() = 0;
};

// Leans into bends, or out of them.
class BodyTransformBehaviour : public IBodyTransformBehaviour {
public:
    static constexpr float MaxRelativeXVelocity = 0.04f;  // of the forward speed; leans fully from there on
    static constexpr float BodyTiltInterpolation = 6.0f;  // a second

    struct Parameters {
        float MaxTiltZAngle = -25.0f;  // degrees
        Engine::Curve AnimationCurve = Engine::Curve::Linear();
        // The two multipliers have opposite signs, so a buff makes the body lean the other way.
        float NormalTiltZMultiplier = -1.0f;
        float BuffedTiltZMultiplier = 0.9f;
        Engine::Vector3 MaxTiltZOffset{0.07f, 0.09f, 0.0f};
    };

    // Both functions are called in each Move. An empty one would throw there, and whatever they
    // capture has to outlive this object.
    BodyTransformBehaviour(TransformState startState, Parameters parameters,
                           DynamicValue<Engine::Vector3> localVelocityFunction, DynamicValue<bool> isBuffActiveFunction)
        : StartState(startState),
          _parameters(std::move(parameters)),
          _localVelocityFunction(std::move(localVelocityFunction)),
          _isBuffActiveFunction(std::move(isBuffActiveFunction)) {}
    TransformState Move() override;

    const TransformState StartState;

protected:
    Engine::Vector3 LocalVelocity() const { return _localVelocityFunction(); }
    bool IsBuffActive() const { return _isBuffActiveFunction(); }

private:
    Parameters _parameters;
    DynamicValue<Engine::Vector3> _localVelocityFunction;
    DynamicValue<bool> _isBuffActiveFunction;
    // The eased tilt, the only state kept between calls. A second Move in the same physics step
    // would advance it twice.
    float _visualNormalizedZTilt = 0.0f;
};

}
