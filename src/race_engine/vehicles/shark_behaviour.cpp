/*
 * Raises a sail for a boost and lowers it afterwards. One routine runs through the whole boost: it
 * grows the mast or sets it to full size at once, waits until Debuff clears _isBuffed, then
 * shrinks the mast and hides it.
 */
#include "race_engine/vehicles/shark_behaviour.h"

#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(SharkBehaviour)

using namespace Engine;

const CarSound& SharkBehaviour::UniqueCarSound() {
    if (!_carSound) _carSound.emplace(_customSurfaceSound);
    return *_carSound;
}

void SharkBehaviour::InitializeBehaviour(CarUsePlace) {
    _defaultScale = mastTr->LocalScale();
    mastTr->SetActive(_isBuffed);
}

void SharkBehaviour::Buff(bool immediately) {
    _mastRun.Stop();
    _mastRun = StartRoutine(RunMast(immediately));
}

Routine SharkBehaviour::RunMast(bool immediately) {
    _isBuffed = true;
    mastTr->SetActive(true);
    if (immediately) {
        mastTr->SetLocalScale(buffedScale);
    } else {
        for (float timer = 0.0f; timer < appearTime;) {
            timer += Time::Delta();
            ScaleMast(timer);
            co_await NextFrame();
        }
    }
    // The flag is not looked at while the mast grows, so a boost that ends early still finishes
    // growing before it shrinks.
    co_await While([this] { return _isBuffed; });
    for (float timer = appearTime; timer > 0.0f;) {
        timer -= Time::Delta();
        ScaleMast(timer);
        co_await NextFrame();
    }
    mastTr->SetActive(false);
}

void SharkBehaviour::ScaleMast(float time) {
    // Unclamped, so the curve may swing past the full size: from 0.2 to 1, a curve value of 1.1
    // gives 1.08.
    mastTr->SetLocalScale(LerpUnclamped(_defaultScale, buffedScale.Get(), sailScaleCurve->Evaluate(time / appearTime)));
}

}
