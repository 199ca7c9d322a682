/*
 * Leans a one-wheeled vehicle in bends, widens its wheel with the buff ratio and works its
 * suckers. One routine covers a whole boost: it starts the suckers in turn, waits on _buffed, and
 * starts taking them in once Debuff has cleared that flag.
 */
#include "race_engine/vehicles/monowheel_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(MonowheelBehaviour)

using namespace Engine;

void MonowheelBehaviour::OnWake() {
    for (SceneObject* sucker : suckersTrs)
        sucker->SetActive(false);
}

void MonowheelBehaviour::ExternalFixedUpdate(float, float turnsTiltRatio) {
    tiltingTr->SetLocalAngles({0.0f, 0.0f, maxTilt * turnsTiltRatio});
}

void MonowheelBehaviour::UpdateBuffBehaviour(float buffRatio) {
    wheelTr->SetLocalScale({wheelScaleCurve->Evaluate(buffRatio), 1.0f, 1.0f});
}

void MonowheelBehaviour::Buff(bool) {
    _buffRun.Stop();
    _buffRun = StartRoutine(RunBuff());
}

Routine MonowheelBehaviour::RunBuff() {
    _buffed = true;
    for (SceneObject* sucker : suckersTrs) {
        StartRoutine(AppearSucker(*sucker));
        co_await GameSeconds(interSuckersTime);
    }
    // Debuff only clears the flag, and it is read here, after the loop above: a boost that ends
    // early still puts out all the suckers before they go in.
    co_await While([this] { return _buffed; });
    for (SceneObject* sucker : suckersTrs) {
        StartRoutine(DisappearSucker(*sucker));
        co_await GameSeconds(interSuckersTime);
    }
}

Routine MonowheelBehaviour::AppearSucker(SceneObject& sucker) {
    sucker.SetActive(true);
    for (float timer = 0.0f; timer < suckerAppearTime;) {
        timer += Time::Delta();
        sucker.SetLocalScale(Vector3::One() * suckerAppearCurve->Evaluate(timer / suckerAppearTime));
        co_await NextFrame();
    }
}

Routine MonowheelBehaviour::DisappearSucker(SceneObject& sucker) {
    // The growth curve is run backwards: 0.1 seconds in, the timer stands at 0.15 and the size is
    // the curve at 0.15 / 0.25 = 0.6. A new boost ends the loop early.
    for (float timer = suckerAppearTime; timer > 0.0f && !_buffed;) {
        timer -= Time::Delta();
        sucker.SetLocalScale(Vector3::One() * suckerAppearCurve->Evaluate(timer / suckerAppearTime));
        co_await NextFrame();
    }
    if (!_buffed) sucker.SetActive(false);  // else it is wanted again
}

void MonowheelBehaviour::RemovePilot() {
    if (pilotBody) pilotBody->SetActive(false);
}

}
