/*
 * Rolls a car as an armoured ball. The physics step adds up the roll angle, and the late step
 * draws it slightly behind for smooth motion. Folding has two sides: Buff and Debuff play the
 * clips, while the buff ratio sets the size of the car inside, the armour plates and the shadow.
 */
#include "race_engine/vehicles/sonic_behaviour.h"

#include "engine/scene/smooth_steps.h"
#include "engine/scene/world.h"

namespace Tumble {

BEHAVIOUR(SonicBehaviour)

using namespace Engine;

namespace {
constexpr std::string_view FoldClip = "SonicFold";
constexpr std::string_view UnfoldClip = "SonicUnfold";
}

const CarSound& SonicBehaviour::UniqueCarSound() {
    if (!_carSound) _carSound.emplace(_customBuffedSurfaceSound);
    return *_carSound;
}

void SonicBehaviour::InitializeBehaviour(CarUsePlace place) {
    _carGFXDefaultScale = carGFX_Tr->LocalScale();
    snowBallGFX->SetActive(place != CarUsePlace::Meta);
}

void SonicBehaviour::ExternalFixedUpdate(float speed, float) {
    // At speed 10 and a step of 0.02 seconds this is 0.02 * 200 * 10 = 40 degrees.
    _turn = Time::PhysicsStep() * rotationSpeed * speed;
    _rotatorAngle = Repeat(_rotatorAngle + _turn, 360.0f);
    ballArmorRotator->SetLocalAngles({_rotatorAngle, 0.0f, 0.0f});
}

// It is seen between the last two steps, as its car is.
void SonicBehaviour::OnLateStep() {
    // Takes back the part of the last turn that is not yet due: at angle 10, last turn 40 and
    // share 0.25 it shows 10 - 30 = -20. That is the same pose as 340, so the wrap at 360 makes no
    // jump.
    ballArmorRotator->SetLocalAngles({_rotatorAngle - _lastTurn * (1.0f - SmoothSteps::Share()), 0.0f, 0.0f});
}

void SonicBehaviour::Buff(bool immediately) {
    _isFolded = true;
    // The clip is put at its end before it is played, so the ball is closed without showing the
    // fold.
    if (immediately) animations->Clip(FoldClip).SetNormalizedTime(1.0f);
    animations->Play(FoldClip);
}

void SonicBehaviour::Debuff() {
    // A car that is open already only takes the last pose.
    if (!std::exchange(_isFolded, false)) animations->Clip(UnfoldClip).SetNormalizedTime(1.0f);
    animations->Play(UnfoldClip);
}

void SonicBehaviour::UpdateBuffBehaviour(float buffRatio) {
    carGFX_Tr->SetLocalScale(Lerp(_carGFXDefaultScale, carGFXTargetScale.Get(), buffRatio));
    // The two lists are filled separately. Going by the shorter one keeps both indices in range,
    // and plates without an angle stay as they are.
    const std::size_t count = std::min(screens_Trs.size(), screen_Angles->size());
    for (std::size_t i = 0; i < count; ++i)
        screens_Trs[i]->SetLocalAngles({screen_Angles->at(i) * Clamp01(buffRatio), 0.0f, 0.0f});
    if (carShadow_Tr) carShadow_Tr->SetLocalScale(Vector3::One() * (1.0f - buffRatio));
}

}
