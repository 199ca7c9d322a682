/*
 * Gathers the controllers and parts of a car model when it wakes, then shakes its engine and lets
 * it backfire at intervals. One routine fires before the race, from Initialize on, and RaceStarted
 * puts another in its place; both count with _interFireTimer, which TriggerEngineFire moves
 * forward or back. The tilting of the body is left to an object made in Initialize, unless the
 * unique vehicle brings its own.
 */
#include "race_engine/car/car_variant_script.h"

#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_shadow_controller.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/car/car_transition_script.h"
#include "race_engine/car/car_wheel.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarVariantScript)

using namespace Engine;

namespace {
SceneObject* FindBelow(const SceneObject& top, std::string_view name) {
    // Direct children go before deeper ones, then each branch is searched to its end. The top
    // itself is not compared, and null means that the name is nowhere below.
    if (SceneObject* child = top.Child(name)) return child;
    for (const SceneObject* child : top.Children())
        if (SceneObject* found = FindBelow(*child, name)) return found;
    return nullptr;
}
}

CarVariantScript::CarVariantScript() = default;
CarVariantScript::~CarVariantScript() = default;

void CarVariantScript::OnWake() {
    // The Tumble:: is needed because the member has the same name as the type and hides it here.
    CarWheelEffectsController = Object().Find<Tumble::CarWheelEffectsController>(true);
    CarTransitionScript = Object().Find<Tumble::CarTransitionScript>(true);
    ShadowController = Object().Find<CarShadowController>(true);
    UniqueVehicleBehaviour = Object().Find<Tumble::UniqueVehicleBehaviour>(true);
    // Parts of the model that have their common names.
    const auto find = [this](Field<SceneObject>& field, const char* name) {
        // A part that was set on the model is kept; the name is searched just for an empty field.
        if (!field) field.Set(FindBelow(*CarBody_Tr, name));
    };
    find(engine_Tr, "engine");
    find(BreaksLights_GO, "brakes");
    // Same rule for the wheels: a filled list stays, otherwise those that steer are collected.
    if (!Wheels_Y_Rotate.empty()) return;
    std::vector<SceneObject*> steered;
    for (CarWheel* wheel : Object().FindAll<CarWheel>(true))
        if (wheel->Steers()) steered.push_back(wheel->Turning.Get());
    Wheels_Y_Rotate.Set(std::move(steered));
}

void CarVariantScript::Initialize() {
    // The body's transform is read now, as the one to start from. Velocity and boost are asked
    // through the car at each call, so they stay current.
    _defaultBodyTransformBehaviour = std::make_unique<Tumble::BodyTransformBehaviour>(
        TransformState::ReadFromTransform(*CarBody_Tr), BodyTransformBehaviourParameters(),
        [this] { return CarMainScript->CarController->LocalVelocity(); },
        [this] { return CarMainScript->IsBuffActive(); });
    _backfire = StartRoutine(BackfireBeforeRace());
}

Tumble::BodyTransformBehaviour::Parameters CarVariantScript::BodyTransformBehaviourParameters() const {
    return {.MaxTiltZAngle = maxTiltZAngle,
            .AnimationCurve = tiltCurve,
            .NormalTiltZMultiplier = normalTiltZMultiplier,
            .BuffedTiltZMultiplier = buffedTiltZMultiplier,
            .MaxTiltZOffset = maxTiltZOffset};
}

IBodyTransformBehaviour& CarVariantScript::BodyTransformBehaviour() const {
    // Asked at every call, so a unique vehicle may answer null at first and take over later.
    IBodyTransformBehaviour* unique =
        UniqueVehicleBehaviour ? UniqueVehicleBehaviour->UniqueBodyTransformBehaviour() : nullptr;
    return unique ? *unique : *_defaultBodyTransformBehaviour;
}

void CarVariantScript::SetSoundController(CarSoundsController& controller) {
    _sounds = controller;
    controller.StartEngine();
}

// --- the engine

void CarVariantScript::RaceStarted() {
    // Both routines write the same timer, so the first must end before the other begins.
    _backfire.Stop();
    _backfire = StartRoutine(BackfireInRace());
}

void CarVariantScript::TriggerEngineFire() {
    // With the default 6 seconds this sets 5.4, so a backfire follows about 0.6 seconds later in
    // the race. Before it, 5.4 is already beyond the 1.5 of the other routine, which fires at its
    // next turn.
    _interFireTimer = 0.9f * interFire_Time;
}

void CarVariantScript::PlayEngineFire() {
    if (EngineFire_PS) EngineFire_PS->Play();
    if (_sounds) _sounds->PlayEngineClatter();
}

void CarVariantScript::PlayNitro() {
    if (NitroFire_PS) NitroFire_PS->Play();
}

void CarVariantScript::StopNitro() {
    if (NitroFire_PS) NitroFire_PS->Stop();
}

Routine CarVariantScript::BackfireBeforeRace() {
    // A random start keeps several cars from backfiring together.
    _interFireTimer = start_InterFire_Time * SharedRandom::Between(0.0f, 1.0f);
    while (true) {
        if (_interFireTimer >= start_InterFire_Time) {
            PlayEngineFire();
            // Starts again at 0 to 0.495 with the default 1.5, which leaves about 1 to 1.5 seconds
            // to the next one.
            _interFireTimer = start_InterFire_Time * SharedRandom::Between(0.0f, 0.33f);
        }
        _interFireTimer += Time::Delta();
        co_await NextFrame();
    }
}

Routine CarVariantScript::BackfireInRace() {
    _interFireTimer = interFire_Time * SharedRandom::Between(0.0f, 1.0f);
    while (true) {
        while (_interFireTimer < interFire_Time) {
            _interFireTimer += Time::Delta();
            co_await NextFrame();
        }
        // Also gives the frame back when interFire_Time is 0; the loop would otherwise never
        // pause.
        co_await NextFrame();
        PlayEngineFire();
        _interFireTimer = 0.0f;
    }
}

void CarVariantScript::OnPhysicsStep() {
    if (!engine_Tr) return;
    // Goes part of the way to a new random angle at each step, 40% at 0.02 seconds, which makes a
    // shake and not a swing.
    _engineOsc = Lerp(_engineOsc, SharedRandom::Between(-engine_MaxOsc.Get(), engine_MaxOsc.Get()),
                      engine_OscLerp * Time::PhysicsStep());
    engine_Tr->SetLocalAngles({0.0f, 0.0f, _engineOsc});
}

}
