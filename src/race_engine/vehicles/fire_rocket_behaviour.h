/*
 * Declares a hovering vehicle with its own body motion and four tilting turbines. The nested class
 * extends the common body behaviour by a wobble that blends between a normal and a buffed setting.
 * The outer class owns it, hands it out through UniqueBodyTransformBehaviour, and keeps each
 * turbine's tilt from step to step.
 */
#pragma once

#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

// Hovers on four turbines that swing aside in bends.
class FireRocketBehaviour final : public UniqueVehicleBehaviour {
public:
    // Bobs up and down, calmer while the boost runs.
    class CustomBodyTransformBehaviour final : public BodyTransformBehaviour {
    public:
        struct Wobble {
            float Height = 0.0f;   // units
            // Time for one way, so a full cycle takes twice as long. Move divides by it, so it
            // must not be 0.
            float Seconds = 1.0f;  // up or down
        };
        CustomBodyTransformBehaviour(Wobble normal, Wobble buffed, TransformState startState, Parameters parameters,
                                     DynamicValue<Engine::Vector3> localVelocityFunction,
                                     DynamicValue<bool> isBuffActiveFunction)
            : BodyTransformBehaviour(startState, std::move(parameters), std::move(localVelocityFunction),
                                     std::move(isBuffActiveFunction)),
              _normal(normal),
              _buffed(buffed),
              _current(normal) {}
        TransformState Move() override;

    private:
        const Wobble _normal;
        const Wobble _buffed;
        // Starts as the normal wobble and then follows whichever of the two applies.
        Wobble _current;
        float _normalizedMoveTime = 0.0f;
    };

    // Null until InitializeBehaviour has found a race and a car body. The object still belongs to
    // this class.
    IBodyTransformBehaviour* UniqueBodyTransformBehaviour() override { return _customBodyTransformBehaviour.get(); }
    void ExternalFixedUpdate(float speed, float turnsTiltRatio) override;

private:
    // Higher than for the back turbines, so the front ones lead into a bend and the back ones
    // follow.
    static constexpr float FrontTurbinesInterpolation = 7.0f;  // a second
    static constexpr float BackTurbinesInterpolation = 3.0f;

    void InitializeBehaviour(CarUsePlace place) override;

    FIELD(Engine::SceneObject, _frontLeftTurbine);
    FIELD(Engine::SceneObject, _frontRightTurbine);
    FIELD(Engine::SceneObject, _backLeftTurbine);
    FIELD(Engine::SceneObject, _backRightTurbine);
    VALUE(Engine::Vector3, _maxBackTurbineRotation);  // blowing back, degrees
    VALUE(Engine::Vector3, _maxSideTurbineRotation);  // blowing aside in a bend, on the left
    // Whole travel from the lowest to the highest point.
    VALUE(float, _maxVerticalWobble, 0.5f);
    VALUE(float, _maxBuffedVerticalWobble, 0.15f);
    VALUE(float, _wobbleDuration, 1.0f);
    VALUE(float, _buffedWobbleDuration, 2.0f);

    std::unique_ptr<CustomBodyTransformBehaviour> _customBodyTransformBehaviour;  // in races only
    // 0 blows back, 1 fully aside. These must outlast a step, since each step only moves them part
    // of the way to their target.
    float _visualFrontLeftTiltRatio = 0.0f;
    float _visualFrontRightTiltRatio = 0.0f;
    float _visualBackLeftTiltRatio = 0.0f;
    float _visualBackRightTiltRatio = 0.0f;
};

}
