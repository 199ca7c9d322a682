/*
 * Keeps the feet in place while the body moves, and lets one leg at a time catch up. Initialize
 * stores the rest places in local space and the current ones in the world. OnLateStep then pins
 * each foot to its world place until it strays too far from rest, and PerformStep carries it
 * forward.
 */
#include "race_engine/vehicles/meta_legs_controller.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(MetaLegsController)

using namespace Engine;

void MetaLegsController::Initialize() {
    SetEnabled(true);
    _defaultLegLocalPoss.clear();
    for (const SceneObject* target : legTargets)
        _defaultLegLocalPoss.push_back(target->LocalPosition());
    for (const SceneObject* target : legTargets)
        if (LocalTransformIgnorer* holder = target->Get<LocalTransformIgnorer>()) holder->SetEnabled(false);
    Reset();
}

void MetaLegsController::Reset() {
    _lastLegPositions.clear();
    for (const SceneObject* target : legTargets)
        _lastLegPositions.push_back(target->Position());
}

void MetaLegsController::Gather() {
    for (std::size_t i = 0; i < legTargets.size(); ++i)
        legTargets[i]->SetLocalPosition(_defaultLegLocalPoss[i]);
    // Without this, the next OnLateStep would pull the feet back to their old places.
    Reset();
}

void MetaLegsController::OnLateStep() {
    for (std::size_t i = 0; i < _lastLegPositions.size(); ++i) {
        if (i == _steppingIndex) continue;
        legTargets[i]->SetPosition(_lastLegPositions[i]);
        if (!_steppingIndex && Distance(legTargets[i]->LocalPosition(), _defaultLegLocalPoss[i]) > toStepDist)
            StartRoutine(PerformStep(i));
    }
}

Routine MetaLegsController::PerformStep(std::size_t legIndex) {
    _steppingIndex = legIndex;
    SceneObject& target = *legTargets[legIndex];
    const Vector3 start = target.LocalPosition();
    // Beyond the rest place, so the body can move on for a while before this leg strays again.
    const Vector3 goal = _defaultLegLocalPoss[legIndex] + Vector3::Forward() * stepDist;
    for (float timer = 0.0f; timer < stepTime;) {
        timer += Time::Delta();
        const float share = timer / stepTime;
        target.SetLocalPosition(Lerp(start, goal, share) + Vector3::Up() * stepHeightCurve->Evaluate(share));
        co_await NextFrame();
    }
    // Stored before the index is cleared, or OnLateStep would put the foot back where the step
    // began.
    _lastLegPositions[legIndex] = target.Position();
    _steppingIndex.reset();
}

}
