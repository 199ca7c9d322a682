/*
 * Leans a motorbike in bends and lifts its front during a boost. The physics step sets the tilt
 * and the wheelie routine sets the pitch; each then applies both angles together, so neither wipes
 * out the other.
 */
#include "race_engine/vehicles/moto_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(MotoBehaviour)

using namespace Engine;

namespace {
constexpr float LowestWheelie = 0.7f;  // of the whole way up
}

const CarSound& MotoBehaviour::UniqueCarSound() {
    if (!_carSound) _carSound.emplace(_customNormalEngineSound, _customBuffedEngineSound);
    return *_carSound;
}

void MotoBehaviour::ExternalFixedUpdate(float, float turnsTiltRatio) {
    // The lean fades as the buff ratio rises: in a full bend at ratio 0.5 it is 35 * 1 * 0.5 =
    // 17.5 degrees.
    _tiltAngle = maxTilt * turnsTiltRatio * _invertBuffRatio;
    ApplyRotation();
}

void MotoBehaviour::Buff(bool) {
    _wheelie.Stop();
    _wheelie = StartRoutine(RunWheelie());
}

Routine MotoBehaviour::RunWheelie() {
    _buffed = true;
    float wheelie = 0.0f;
    // After Debuff the target is 0, and the loop lives on until the wheel is down: from 0.9, at 3
    // a second, that takes 0.3 seconds.
    while (_buffed || wheelie > 0.0f) {
        const float seconds = Time::Delta();
        float target = 0.0f;
        if (_buffed) {
            _oscTime += seconds * oscSpeed;
            target = Lerp(LowestWheelie, 1.0f, oscWheelieCurve->Evaluate(_oscTime));
        }
        wheelie = MoveTowards(wheelie, target, wheelieLerp * seconds);
        _wheelieAngle = wheelie * maxWheelieAngle;
        ApplyRotation();
        co_await NextFrame();
    }
}

void MotoBehaviour::RemovePilot() {
    if (pilotBody) pilotBody->SetActive(false);
}

}
