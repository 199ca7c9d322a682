/*
 * Registers a group of car views and gives them small bodies. What does work here is copying a car
 * from its template, keeping handles to the sounds and the car, and putting the pilot under its
 * seat; the other methods leave everything as it is.
 */
#include "engine/scene/template.h"
#include "race_engine/car_main_script.h"
#include "race_engine/car_object_behaviour.h"
#include "race_engine/car_props_collider.h"
#include "race_engine/car_shadow_controller.h"
#include "race_engine/car_sounds_controller.h"
#include "race_engine/emojis_controller.h"
#include "race_engine/pilot_controller.h"

// Views of a car that don't show anything yet.
namespace Tumble {

BEHAVIOUR(CarObjectBehaviour)
BEHAVIOUR(CarPropsCollider)
BEHAVIOUR(CarShadowController)
BEHAVIOUR(Emojis_Controller)
BEHAVIOUR(PilotController)

using namespace Engine;

CarObjectBehaviour::CarObjectBehaviour() = default;
CarObjectBehaviour::~CarObjectBehaviour() = default;

// Copies the car's template under the given parent and returns the behaviour found on that copy;
// the template itself stays unchanged.
Ref<CarObjectBehaviour> CarObjectResources::InstantiateSafe(SceneObject* parent) const {
    return Copy<CarObjectBehaviour>(CarTemplate, parent);
}

void CarPropsCollider::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
}

void CarShadowController::Initialize(ResourceType) {}
void CarShadowController::InWater() {}
void CarShadowController::OutWater() {}

// The result is null here, so a caller has to check it before use.
Emojis_Controller* Emojis_Controller::EmojisController() {
    return nullptr;
}
void Emojis_Controller::SetOvertakeEmotion(SceneObject&, SceneObject&, bool) {}

void PilotController::InitializeCore(CarMainScript& car) {
    _car = car;
}
void PilotController::Initialize(SceneObject& newParent) {
    Object().SetParent(&newParent, false);
}
void PilotController::EnableHelmetLook() {}
void PilotController::DisableHelmetLook() {}

}
