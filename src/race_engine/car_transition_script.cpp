/*
 * Switches a car between its boosted and its normal form by handing new heights to the car's wheel
 * effects controller. Buff and Debuff set the transmission height, then the car's height, then
 * play a sound and tell the unique vehicle behaviour if there is one. Initialize has to come
 * first, since the rest reaches everything through the car, and it needs the wheel effects
 * controller to be in place already.
 */
#include "race_engine/car_transition_script.h"

#include "race_engine/car_main_script.h"
#include "race_engine/car_sounds_controller.h"
#include "race_engine/car_wheel_effects_controller.h"
#include "race_engine/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarTransitionScript)

using namespace Engine;

CarTransitionScript::CarTransitionScript() = default;
CarTransitionScript::~CarTransitionScript() = default;

void CarTransitionScript::Initialize(CarMainScript& car) {
    _car = car;
    // Passing true keeps the change sound from playing for the form that the car merely begins in.
    Debuff(true);
}

void CarTransitionScript::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
}

// For now a car takes its other form at once, without clips.
void CarTransitionScript::Buff(bool immediate) {
    SetTransmissionHeight(_buffTransmissionHeight);
    OnBuffAction();
    if (_sounds && !immediate) _sounds->PlayCarTransform_In();
    if (_car->UniqueVehicleBehaviour) _car->UniqueVehicleBehaviour->Buff(false);
}

void CarTransitionScript::Debuff(bool immediate) {
    SetTransmissionHeight(_debuffTransmissionHeight);
    OnDebuffAction();
    if (_sounds && !immediate) _sounds->PlayCarTransform_Out();
    if (_car->UniqueVehicleBehaviour) _car->UniqueVehicleBehaviour->Debuff();
}

void CarTransitionScript::OnBuffAction() {
    SetHeight(_buffedHeight);
}
void CarTransitionScript::OnDebuffAction() {
    SetDebuffedHeight();
}
// Separate from Debuff so that the height can be refreshed for another surface without a sound or
// a change of form.
void CarTransitionScript::SetDebuffedHeight() {
    SetHeight(DebuffedHeightBySurface(_car->ThisRoadType()));
}
// The surface makes no difference: each one gives 0.
float CarTransitionScript::DebuffedHeightBySurface(Tavren::Models::SurfaceType) const {
    return 0.0f;
}
// Sets the stored height and the wheel effects' height together, so the two agree.
void CarTransitionScript::SetHeight(float height) {
    _onSurfaceHeight = height;
    _car->CarWheelEffectsController->CarHeight = height;
}
void CarTransitionScript::SetTransmissionHeight(float height) {
    _car->CarWheelEffectsController->TransmissionHeight = height;
}
void CarTransitionScript::WheelsLanded() {
    _car->CarWheelEffectsController->WheelsLanded();
}

// Parts that fly off, water and display are still to come.
void CarTransitionScript::DropBuffWheels() {}
void CarTransitionScript::DropDebuffWheels() {}
void CarTransitionScript::MetaBuff() {}
void CarTransitionScript::MetaDebuff() {}
void CarTransitionScript::InWater() {}
void CarTransitionScript::OutWater() {}

}
