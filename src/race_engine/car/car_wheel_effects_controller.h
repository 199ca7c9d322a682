#pragma once

#include "engine/stage/mesh_renderer.h"
#include "engine/stage/particles.h"
#include "engine/stage/trail.h"
#include "model/track.h"

namespace Tumble {

class CarSoundsController;
class CarVariantScript;
class Race_Manager;
class TrailsPool;

// Ties the wheels to the ground: one ray for each wheel puts it there, and tells the car how the ground lies and
// whether it flies. Whatever wheels leave behind comes from here too: skid marks, smoke, dirt, snow.
//
// Lists of one thing for each wheel have the same order, front wheels first.
class CarWheelEffectsController final : public Engine::Behaviour {
public:
    CarWheelEffectsController();
    ~CarWheelEffectsController() override;

    // For a race. Without a race manager nothing is pooled.
    void InitializeCore(Race_Manager* raceManager, Engine::SceneObject* trailsSpawnParent,
                        Engine::LayerMask roadLayerMask, Engine::LayerMask groundLayerMask);
    // For display: only the wheels roll.
    void InitializeMeta();
    void SetSoundController(CarSoundsController& controller);

    void StartRoadEffects(Tavren::Models::SurfaceType newRoadType, bool immediately);
    void StopRoadEffects();
    void StartSkidding();  // only on asphalt
    void StopSkidding();
    // A change of form holds the wheels in the air, by force, until they have landed.
    void AllWheelsInAir(bool value, bool force);
    void WheelsLanded();
    void FullStopOnFinish();

    bool CarInAir() const { return _carInAir; }
    float GroundLevel() const { return _groundLevel; }            // world height under the last wheel
    Engine::Vector3 TransformUp() const { return _transformUp; }  // where the car's up is
    Engine::Vector3 NewUp() const { return _newUp; }              // where it should be on this ground
    float WheelsRotationSpeed() const { return _wheelsRotationSpeed; }
    void SetWheelsRotationSpeed(float speed) { _wheelsRotationSpeed = speed; }

    Tavren::Models::SurfaceType CarType = Tavren::Models::SurfaceType::Plain;  // the car's home surface
    float TransmissionHeight = 0.0f;  // how far a wheel may hang below its place
    float CarHeight = 0.0f;           // of the body, in this form and on this surface
    bool BuffActivated = false;       // the car has its boosted form
    bool InTransition = false;        // it is changing its form
    bool WheelsOscillate = false;     // they jitter on rough ground

    LIST_FIELD(Engine::SceneObject, trailOrigins);  // where each wheel touches the ground
    // Without lists, all CarWheels below.
    LIST_FIELD(Engine::SceneObject, wheels_X_Rotate);        // roll
    LIST_FIELD(Engine::SceneObject, Buff_Wheels_MoveTrs);    // the wheels of the boosted form
    LIST_FIELD(Engine::SceneObject, Debuff_Wheels_MoveTrs);  // and of the normal one

private:
    enum class WheelState { OnRoad, Skidding, OffRoad, InAir };
    struct Wheel {
        WheelState State = WheelState::OnRoad;
        Engine::Vector3 RayOrigin;  // in this object's space
        Engine::Ref<Engine::Trail> Mark;
        std::vector<Engine::Vector3> MarkPoints;
        bool IsOffRoad = false;
        bool IsInAir = false;
        float Jitter = 0.0f;
    };
    struct GroundContact {
        Engine::Vector3 Point;
        Engine::Vector3 Normal;  // zero where there is none
        bool IsOnRoad = true;
    };

    void OnWake() override;
    void OnPhysicsStep() override;
    void OnLateStep() override;

    void RollWheels();
    void TouchGround();
    GroundContact FindGround(Engine::Vector3 origin) const;
    // True when it stands on the ground.
    bool PlaceWheel(std::size_t index, Engine::SceneObject& wheel, Engine::Vector3 rest, const GroundContact& ground);
    void MarkWheel(std::size_t index, bool isInAir, bool isOnRoad);

    void UpdateWheelStates();
    void StartTrail(std::size_t index, const std::string& material);
    void StopTrail(std::size_t index);
    void StopAllLineTrails();
    Engine::Routine HideTrail(Engine::Ref<Engine::Trail> trail);
    void ReturnTrail(const Engine::Ref<Engine::Trail>& trail);
    void ForceHideTrails();

    void PlayTrailEffects(bool isOn);
    Engine::Routine CoverWheels(Tavren::Models::SurfaceType surface, std::string material, bool immediately,
                                Engine::RoutineHandle before);
    void ScaleCovers(float scale);

    VALUE(float, _wheelsRotationSpeed, 400.0f);
    VALUE(float, trailHideToPoolDelay, 5.0f);  // seconds
    VALUE(std::string, asphaltSkidding_Mat, "SkidMarks");
    VALUE(std::string, offRoad_Mat, "GrassMarks");
    VALUE(std::string, dirtOnWheels_Mat, "MudOnWheels");
    VALUE(std::string, snowOnWheels_Mat, "SnowOnWheels");
    TEMPLATE_FIELD(Engine::Trail, _trail);  // where there is no pool
    LIST_FIELD(Engine::Particles, wheelSmoke_PS);
    LIST_FIELD(Engine::Particles, wheelDirt_PSs);
    LIST_FIELD(Engine::Particles, dirtFromWheels_PSs);
    LIST_FIELD(Engine::Particles, dirtTrails_PSs);
    LIST_FIELD(Engine::Particles, snowFromWheels_PSs);
    LIST_FIELD(Engine::Particles, snowTrails_PSs);

    Engine::Handle<CarSoundsController> _sounds;
    Engine::Handle<TrailsPool> _trailsPool;  // or missing
    Engine::Handle<Engine::SceneObject> _trailsSpawnParent;
    Engine::LayerMask _roadLayerMask = 0;
    Engine::LayerMask _groundLayerMask = 0;
    Tavren::Models::SurfaceType _thisRoadType = Tavren::Models::SurfaceType::Plain;
    bool _isCoreCar = false;
    bool _isSkidding = false;
    bool _carInAir = false;
    bool _forceWheelsInAir = false;
    bool _wheelsOffroad = false;
    bool _isInDirtOrSnow = false;
    bool _coverWheels = false;
    bool _wheelsAreCovered = false;
    Engine::RoutineHandle _cover;
    float _groundLevel = 0.0f;
    Engine::Vector3 _transformUp = Engine::Vector3::Up();
    Engine::Vector3 _newUp = Engine::Vector3::Up();
    Engine::SceneObject* _movingTf = nullptr;
    Engine::Vector3 _prevPos;
    float _fwdWheelXAngle = 0.0f;
    std::vector<Wheel> _wheels;
    std::vector<Engine::MeshRenderer*> _covers;
    std::vector<Engine::Vector3> _buff_WheelsDefaultPoss;  // local
    std::vector<Engine::Vector3> _debuff_WheelsDefaultPoss;
    std::vector<Engine::Ref<Engine::Trail>> _trailsToHide;  // wait to go back to the pool
};

}
