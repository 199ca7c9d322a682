/*
 * Walks one leg by moving the target that its limb reaches for. While the buff runs, OnPhysicsStep
 * asks IsShouldStep, which weighs how far the foot trails against the progress of the other legs,
 * and starts MakeStep when it is time. MakeStep takes its timing from CalculateDynamicSteps,
 * swings the foot to the front point over several pictures and ends in Land. Initialize must come
 * first, because it supplies the provider and the list of legs that the rest relies on.
 */
#include "race_engine/vehicles/ik_arachnoid_leg.h"

#include "engine/core/random.h"
#include "engine/physics/physics.h"
#include "engine/scene/world.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(IKArachnoidLeg)

using namespace Engine;

namespace {
constexpr float RayHeight = 15.0f;        // above the place where the foot should land
constexpr float RoadShare = 0.425f;       // of the road's width, to each side of its middle
constexpr float MinStepDuration = 0.01f;  // seconds
constexpr int MinStepParticles = 3;
constexpr int MaxStepParticles = 6;  // left out
}

void IKArachnoidLeg::Initialize(const UniqueParametersProvider& provider, std::vector<IKArachnoidLeg*> allLegs) {
    SetEnabled(true);
    _ikTarget->SetEnabled(true);
    _provider = &provider;
    _allLegs = std::move(allLegs);
    ResetSteps();
    StartRoutine(HideLegs());
}

// Once everything has found its rest pose.
Routine IKArachnoidLeg::HideLegs() {
    co_await NextFrame();
    co_await NextFrame();
    // The buff may have begun during the two pictures waited, and then the leg must stay visible.
    if (!_isBuffActive) Object().SetLocalScale({});
}

void IKArachnoidLeg::ResetSteps() {
    // One group starts at the back and the other in front, so the two are out of step from the
    // beginning and can take turns.
    _ikTarget->SetWorldPosition((Group() == 1 ? _criticalBackPoint : _targetFrontPoint)->Position());
    _stepProgressCoef = 1.0f;
    _times = CalculateDynamicSteps();
}

void IKArachnoidLeg::Buff() {
    _isBuffActive = true;
    ResetSteps();
}

void IKArachnoidLeg::UpdateBuff(float buffRatio) {
    Object().SetLocalScale(Vector3::One() * buffRatio);
}

void IKArachnoidLeg::OnPhysicsStep() {
    if (_provider && _isBuffActive && _provider->CarUsePlace() != CarUsePlace::Meta && IsShouldStep())
        StartRoutine(MakeStep());
}

float IKArachnoidLeg::Stride() const {
    return Distance(_criticalBackPoint->Position(), _targetFrontPoint->Position());
}

// With a stride of 2, a foot trailing more than 2 steps regardless of the others. Below that, the
// other group must be far enough in its step; then a trail above 0.8 is enough, or a leg of the
// same group that has just begun, which keeps the group together.
bool IKArachnoidLeg::IsShouldStep() const {
    if (_isMakingStep) return false;
    const float critical = Stride();
    const float trail = Distance(Foot(), _targetFrontPoint->Position());
    if (trail > critical) return true;
    bool isPartnerStarting = false;
    for (const IKArachnoidLeg* leg : _allLegs) {
        if (leg == this) continue;
        if (leg->Group() == Group())
            isPartnerStarting |= leg->_stepProgressCoef < OppositeLegThreshhold;
        else if (leg->_stepProgressCoef < _times.OnGroundThreshhold)
            return false;  // the others are still in the air
    }
    return isPartnerStarting || trail > critical * CriticalDistanceThreshholdCoef;
}

IKArachnoidLeg::StepTimes IKArachnoidLeg::CalculateDynamicSteps() const {
    const float stride = Distance(_targetFrontPoint->LocalPosition(), _criticalBackPoint->LocalPosition());
    // Endless for a car that stands: then it takes its longest step, and the others count as in the air.
    const float onGround = stride / _provider->CarSpeed() * OnGroundDurationCalculationCoef;
    // The air time is to the ground time as the coefficient is to the rest: 0.15 s on the ground
    // and 0.75 give 0.45 s, cut to 0.4. A coefficient of 1 would divide by 0.
    float duration = _stepInAirPartCoef == 1.0f ? onGround : onGround / (1.0f - _stepInAirPartCoef) - onGround;
    if (duration < MinStepDuration) duration = MinStepDuration;
    // Negated so that it also catches NaN, which endless minus endless gives for a standing car.
    if (!(duration <= MaxStepDuration)) duration = MaxStepDuration;
    // For 0.15 s on the ground and a step of 0.4 s this is about 0.69 of the others' step.
    return {duration, onGround * 0.5f / duration + 0.5f};
}

Routine IKArachnoidLeg::MakeStep() {
    _isMakingStep = true;
    _times = CalculateDynamicSteps();
    const double begin = Time::Game();
    const Vector3 start = Foot();
    const float reach = Stride() / 3.0f;
    const float ground = GetRaycastYOffset();
    // Ground more than a third of a stride below the front point, or none at all, isn't reached
    // for; the foot then swings to the height of the point itself.
    const float lift = ground < -reach ? 0.0f : ground;
    while (true) {
        const float elapsed = float(Time::Game() - begin);
        // One that is over by its second picture would leave the foot behind for good.
        const bool isOver = elapsed > _times.StepDuration;
        if (isOver && _stepProgressCoef > 0.0f) break;
        _stepProgressCoef = isOver ? 1.0f : elapsed / _times.StepDuration;
        const float way = _stepAnimationCurve->Evaluate(_stepProgressCoef);
        // Read anew for each picture, because the front point travels with the car while the start
        // stays fixed in the world.
        const Vector3 goal = _targetFrontPoint->Position() + Vector3::Up() * lift;
        const Vector3 outwards = Object().Right() * (_side == LegSide::Right ? 1.0f : -1.0f);
        _ikTarget->SetWorldPosition(Lerp(start, goal, way) + Vector3::Up() * _stepHeightAnimationCurve->Evaluate(way) +
                                    outwards * _stepSideMoveAnimationCurve->Evaluate(way));
        if (isOver) break;
        co_await NextFrame();
    }
    // Also after the early exit above, where it is still below 1 and would keep the other group
    // waiting.
    _stepProgressCoef = 1.0f;
    Land(ground, reach);
    _isMakingStep = false;
}

float IKArachnoidLeg::GetRaycastYOffset() const {
    const Vector3 from = _targetFrontPoint->Position() + Vector3::Up() * RayHeight;
    const auto hit = Physics::Raycast(from, -Vector3::Up(), std::numeric_limits<float>::infinity(),
                                      MaskOf(Layer::Road, Layer::Ground));
    // A hit 14 below the start means ground 1 above the front point, a hit at 17 means 2 below it.
    // The value for no hit is under every limit, so Land counts it as in the air.
    return hit ? RayHeight - hit->Distance : std::numeric_limits<float>::lowest();
}

void IKArachnoidLeg::Land(float yOffset, float maxYDistance) {
    _isInAir = yOffset < -maxYDistance;
    if (!_isInAir && IsOnRoad() && _surfaceSteps)
        _surfaceSteps->Emit(SharedRandom::Between(MinStepParticles, MaxStepParticles));
}

bool IKArachnoidLeg::IsOnRoad() const {
    // The car's place on the road plus the foot's offset from the leg's root. On a road 10 wide,
    // dust rises within 4.25 of the middle.
    const float x = _targetFrontPoint->LocalPosition().X - Object().LocalPosition().X + _provider->CarX();
    return std::fabs(x) < RoadShare * _provider->RoadWidth();
}

}
