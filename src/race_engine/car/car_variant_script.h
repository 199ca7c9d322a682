#pragma once

#include "engine/motion/animation_player.h"
#include "engine/stage/particles.h"
#include "model/track.h"
#include "race_engine/car/body_transform_behaviour.h"

namespace Tumble {

class CarMainScript;
class CarShadowController;
class CarSoundsController;
class CarTransitionScript;
class CarWheelEffectsController;
class UniqueVehicleBehaviour;

// At the top of every car model: the surface that it is made for, its parts, its shaking and backfiring engine.
class CarVariantScript final : public Engine::Behaviour {
public:
    CarVariantScript();
    ~CarVariantScript() override;

    // With CarMainScript set.
    void Initialize();
    void SetSoundController(CarSoundsController& controller);
    void RaceStarted();
    void TriggerEngineFire();  // the next backfire comes soon
    void PlayEngineFire();
    void PlayNitro();
    void StopNitro();
    // The unique vehicle's own, or the common one. There from Initialize on.
    IBodyTransformBehaviour& BodyTransformBehaviour() const;
    Tumble::BodyTransformBehaviour::Parameters BodyTransformBehaviourParameters() const;

    Engine::Handle<Tumble::CarMainScript> CarMainScript;  // the car that wears this model

    // Found on the model when it wakes.
    Tumble::CarWheelEffectsController* CarWheelEffectsController = nullptr;
    Tumble::CarTransitionScript* CarTransitionScript = nullptr;
    Tumble::CarShadowController* ShadowController = nullptr;           // may be missing
    Tumble::UniqueVehicleBehaviour* UniqueVehicleBehaviour = nullptr;  // only of unique vehicles

    VALUE(std::string, BaseId);
    VALUE(Tavren::Models::SurfaceType, CarType, Tavren::Models::SurfaceType::Plain);  // where it is boosted
    FIELD(Engine::SceneObject, CarBody_Tr);                                           // moves on the wheels
    OPTIONAL_FIELD(Engine::SceneObject, PlayerPlace_Tr);                              // the seat
    LIST_FIELD(Engine::SceneObject, Wheels_Y_Rotate);                                 // turn with the steering
    LIST_FIELD(Engine::SceneObject, Props_Y_Rotate);                                  // turn against it: rudders, fins
    OPTIONAL_FIELD(Engine::SceneObject, SuperNitro_GO);
    OPTIONAL_FIELD(Engine::AnimationPlayer, SuperNitroAnim_Left);
    OPTIONAL_FIELD(Engine::AnimationPlayer, SuperNitroAnim_Right);
    OPTIONAL_FIELD(Engine::Particles, WheelFirePS_Left);
    OPTIONAL_FIELD(Engine::Particles, WheelFirePS_Right);
    OPTIONAL_FIELD(Engine::Particles, EngineFire_PS);
    OPTIONAL_FIELD(Engine::Particles, NitroFire_PS);
    OPTIONAL_FIELD(Engine::SceneObject, BreaksLights_GO);
    OPTIONAL_FIELD(Engine::SceneObject, engine_Tr);
    OPTIONAL_FIELD(Engine::AnimationPlayer, AccumGlowAnim);  // plays when an accumulating boost gains a step

private:
    void OnWake() override;
    void OnPhysicsStep() override;
    Engine::Routine BackfireBeforeRace();
    Engine::Routine BackfireInRace();

    VALUE(float, engine_MaxOsc, 2.0f);         // degrees
    VALUE(float, engine_OscLerp, 20.0f);       // a second
    VALUE(float, start_InterFire_Time, 1.5f);  // seconds
    VALUE(float, interFire_Time, 6.0f);
    VALUE(float, maxTiltZAngle, -25.0f);  // of the body, degrees
    VALUE(Engine::Curve, tiltCurve, Engine::Curve::Linear());
    VALUE(float, normalTiltZMultiplier, -1.0f);
    VALUE(float, buffedTiltZMultiplier, 0.9f);
    VALUE(Engine::Vector3, maxTiltZOffset, Engine::Vector3(0.07f, 0.09f, 0.0f));

    Engine::Handle<CarSoundsController> _sounds;
    std::unique_ptr<Tumble::BodyTransformBehaviour> _defaultBodyTransformBehaviour;
    Engine::RoutineHandle _backfire;
    float _interFireTimer = 0.0f;
    float _engineOsc = 0.0f;
};

}
