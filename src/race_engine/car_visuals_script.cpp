/*
 * Steers the car's wheels and fins, moves its body each physics step and decides when the car
 * changes form. SetRoadType passes a change on to the transition script and may block the front
 * wheels, which SetSteering then obeys. Both need Initialize first, while the physics step just
 * waits for a car. The state of the boost bar is kept here as well.
 */
#include "race_engine/car_visuals_script.h"

#include "engine/scene/world.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_transition_script.h"
#include "race_engine/car_variant_script.h"

namespace Tumble {

BEHAVIOUR(CarVisuals_Script)

using namespace Engine;

CarVisuals_Script::CarVisuals_Script() = default;
CarVisuals_Script::~CarVisuals_Script() = default;

void CarVisuals_Script::Initialize(CarMainScript& car) {
    _car = car;
}

void CarVisuals_Script::SetSteering(float steering_Ratio) {
    // Moves a part of the way to the wanted angle each step. With a ratio of 0.1 the target is 18
    // degrees; at 0.02 seconds a step the angle goes from 0 to 3.6, then to 6.48.
    _previousSteering = Lerp(_previousSteering, steering_Mult * steering_Ratio, steering_Lerp * Time::PhysicsStep());
    const Tumble::CarVariantScript& model = *_car->CarVariantScript;
    // Fins turn against the wheels and three times as far, and go on turning while the front
    // wheels are blocked.
    for (SceneObject* fin : model.Props_Y_Rotate)
        fin->SetLocalAngles({0.0f, -3.0f * _previousSteering, 0.0f});
    // Blocked wheels keep the last angle that they were given.
    if (_blockFrontWheels) return;
    for (SceneObject* wheel : model.Wheels_Y_Rotate)
        wheel->SetLocalAngles({0.0f, _previousSteering, 0.0f});
}

void CarVisuals_Script::SetRoadType(bool buff, bool force) {
    CarTransitionScript& transition = *_car->CarTransitionScript;
    // The same form again needs no transition, only the height for the new surface. Force skips
    // this test, which matters at the start, when _buff is already false.
    if (!force && buff == _buff) return transition.SetDebuffedHeight();
    _buff = buff;
    if (buff)
        transition.Buff(force);
    else
        transition.Debuff(force);
    // On the water its rudders steer it.
    if (_car->CarType() == Tavren::Models::SurfaceType::Rainy) _blockFrontWheels = buff;
}

void CarVisuals_Script::OnPhysicsStep() {
    if (!_car) return;
    const Tumble::CarVariantScript& model = *_car->CarVariantScript;
    model.BodyTransformBehaviour().Move().Apply(*model.CarBody_Tr);
}

void CarVisuals_Script::SetBuffBarActive(bool active) {
    // Once the boost is endless, a request to show the bar leaves it off.
    _buffBarOn = active && !_isInfinityBuffMode;
}

void CarVisuals_Script::SetInfinityMode() {
    _isInfinityBuffMode = true;
    _buffBarOn = false;
}

// The labels above the car are still to come.
void CarVisuals_Script::SetBuffArrows(SpritePtr) {}
void CarVisuals_Script::UpgradeBuffEffect(SpritePtr) {}
void CarVisuals_Script::UpdateBuffBar(float) {}
void CarVisuals_Script::UpdateUseCount(int) {}
void CarVisuals_Script::ShowCarInfo() {}
void CarVisuals_Script::HideCarInfo() {}
void CarVisuals_Script::UpdateCarPlace(int, const std::string&) {}
void CarVisuals_Script::ShowNickname(bool) {}
void CarVisuals_Script::HideNickname() {}
void CarVisuals_Script::SetPlayerFacePreviewLayerToRenders() {}
void CarVisuals_Script::UpdateCarSpeed(float) {}
void CarVisuals_Script::UpdateCarSpeedColor(Color) {}

}
