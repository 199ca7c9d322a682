#pragma once

#include "engine/motion/curve.h"
#include "engine/stage/particles.h"
#include "race_engine/car/local_transform_ignorer.h"

namespace Tumble {

class UniqueParametersProvider;

enum class LegSide { Left, Right };
ENUM_NAMES(LegSide, Left, Right)

// One leg that walks: its foot stays on the ground while the car goes on, then swings forward. Every second leg of each
// side steps together; the others wait meanwhile. The limb itself reaches for the foot's target on its own.
class IKArachnoidLeg final : public Engine::Behaviour {
public:
    static constexpr float OppositeLegThreshhold = 0.1f;           // of a step that has just begun
    static constexpr float CriticalDistanceThreshholdCoef = 0.4f;  // of the stride, from which on a free leg steps
    static constexpr float OnGroundDurationCalculationCoef = 1.5f;
    static constexpr float MaxStepDuration = 0.4f;  // seconds

    struct StepTimes {
        float StepDuration = MaxStepDuration;  // seconds
        float OnGroundThreshhold = 0.0f;       // how far the others' step must be before this leg may begin
    };

    void Initialize(const UniqueParametersProvider& provider, std::vector<IKArachnoidLeg*> allLegs);
    void ResetSteps();
    void Buff();
    void Debuff() { _isBuffActive = false; }
    void UpdateBuff(float buffRatio);

    bool IsShouldStep() const;
    StepTimes CalculateDynamicSteps() const;
    bool IsInAir() const { return _isInAir; }  // the last landing found no ground within reach
    int Group() const { return (int(_side.Get()) + _numberFromFront) % 2; }
    float StepProgress() const { return _stepProgressCoef; }  // 0 to 1; 1 while it stands
    Engine::Vector3 Foot() const { return _ikTarget->WorldPosition(); }

private:
    void OnPhysicsStep() override;
    Engine::Routine HideLegs();
    Engine::Routine MakeStep();
    float Stride() const;             // in the world
    float GetRaycastYOffset() const;  // height of the ground above the front point; hugely negative without any
    void Land(float yOffset, float maxYDistance);
    bool IsOnRoad() const;

    VALUE(LegSide, _side, LegSide::Left);
    VALUE(int, _numberFromFront, 0);
    FIELD(LocalTransformIgnorer, _ikTarget);
    FIELD(Engine::SceneObject, _targetFrontPoint);     // where a step lands
    FIELD(Engine::SceneObject, _criticalBackPoint);    // how far back the foot may trail
    OPTIONAL_FIELD(Engine::Particles, _surfaceSteps);  // dust
    VALUE(float, _stepInAirPartCoef, 0.5f);            // part of a stride that the foot is in the air, 0 to 1
    VALUE(Engine::Curve, _stepAnimationCurve, Engine::Curve::Linear());
    VALUE(Engine::Curve, _stepHeightAnimationCurve);    // units, along the step
    VALUE(Engine::Curve, _stepSideMoveAnimationCurve);  // units outwards

    const UniqueParametersProvider* _provider = nullptr;
    std::vector<IKArachnoidLeg*> _allLegs;
    StepTimes _times;
    bool _isBuffActive = false;
    bool _isMakingStep = false;
    bool _isInAir = false;
    float _stepProgressCoef = 1.0f;
};

}
