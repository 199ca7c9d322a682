#pragma once

#include "engine/motion/curve.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/pilot_controller.h"
#include "race_engine/runner/coins_collector.h"
#include "race_engine/runner/road_props_generator.h"
#include "race_engine/runner/runner_finish_controller.h"
#include "race_engine/runner/swipe_detector.h"

namespace Engine {
class Template;
}

namespace Tumble {

class CarTurnsDetector;
class RunnerCameraManager;
class RunnerSceneManager;
class RunnerSpline;

// At what throws the car into the air.
class Trampoline final : public Engine::Behaviour {};

// Drives along the road by itself and changes lanes for the player. It swings across: a signed wobble tilts the body
// and moves it sideways, overshoots the lane and settles there on a spring. Who swipes again meanwhile makes the next
// change wilder. Sides are +1 for the right one and -1 for the left one.
class RunnerCarController final : public Engine::Behaviour {
public:
    RunnerCarController();
    ~RunnerCarController() override;
    void Initialize(RunnerSceneManager& sceneManager, const Engine::Template& carTemplate);

    void MoveLeft();
    void MoveRight();
    bool StartMove();  // like a first swipe; false when it drives already
    void ChangeSide(bool startChange);
    void StopChangingSide();
    void StartAir() { _isInAir = true; }
    void Jump();
    void OnFinishRiched();
    // Whether max has gone as far as min, on the same side.
    static bool TriggerRiched(float min, float max);

    float CarProgress = 0.0f;  // share of the road
    float SideDrag() const { return _thisSideDrag; }
    int Side() const { return _thisSide; }
    bool IsInAir() const { return _isInAir; }
    bool IsCalm() const { return !_isOscillating; }

private:
    // The lower value is that of a calm change, the higher one that of the wildest.
    using Range = Engine::Vector2;

    void OnPhysicsStep() override;
    void OnTriggerEnter(Engine::Collider& other) override;
    void PrepareModel(const Engine::Template& carTemplate);
    void UpdateAir();
    void Land();
    void Oscillate();
    void ChangeOscillation();
    void SettleOscillation();
    void ShowOscillation();
    void MoveCar();
    float HeightOver(float ground);
    void MoveSide();
    void CheckStab();

    FIELD(SwipeDetector, _swipeDetector);
    FIELD(CarSoundsController, _carSoundsController);
    FIELD(PilotController, _pilotController);
    FIELD(CoinsCollector, _coinsCollector);
    FIELD(CoinsBackCollector, _coinsBackCollector);
    FIELD(PropsBackCollector, _propsBackCollector);
    FIELD(RunnerFinishController, _runnerFinishController);
    FIELD(Engine::CapsuleCollider, _carCollider);
    FIELD(Engine::Rigidbody, _carRb);
    FIELD(Engine::SceneObject, _sideDragTr);        // carries the offset from the middle of the road
    FIELD(Engine::SceneObject, _oscillationTr);     // carries the tilt, and the model
    FIELD(Engine::SceneObject, _jumpForceApplyTr);  // where a trampoline pushes

    OPTIONAL_FIELD(Engine::SceneObject, _startHint);  // shown until the player swipes

    VALUE(float, _turnOnThreshold, 0.8f);
    VALUE(float, _turnOffThreshold, 0.7f);
    // Metres and seconds; shares of the road once it is known.
    VALUE(float, _startCarProgress, 0.0f);
    VALUE(float, _thisMoveSpeed, 0.0f);
    VALUE(float, _normalMoveSpeed, 10.0f);
    VALUE(float, _acceleration, 5.0f);
    VALUE(float, _rotationSpeed, 180.0f);  // degrees a second
    VALUE(float, _carGFXLocalZ, 0.0f);

    // Places across the road, in metres from its middle.
    VALUE(float, _roadSideDrag, 0.35f);  // of a lane
    VALUE(float, _maxSideDrag, 0.62f);
    VALUE(Range, _stabSideDragRange, {0.3f, 0.42f});        // where it begins to settle
    VALUE(Range, _offroadSideDragRange, {0.42f, 0.55f});    // where it has overshot
    VALUE(Range, _oscSideChangeDragRange, {0.05f, 0.12f});  // from here on it is on the other side; never 0
    VALUE(float, _rotationToSideSpeedChangeK, 2.6f);        // metres a second for a full wobble
    VALUE(float, _rotationToSideSpeedStabK, 0.8f);

    VALUE(Range, _oscGainInSpeedRange, {5.0f, 7.0f});  // of the wobble, a second
    VALUE(Range, _oscGainOutSpeedRange, {3.0f, 5.0f});
    VALUE(Range, _oscLerpTimeRange, {0.5f, 0.8f});  // seconds of settling
    VALUE(Range, _oscSpringLerpRange, {4.0f, 10.0f});
    VALUE(float, _oscSpringMult, 0.12f);
    VALUE(float, _oscStabilInAir, 1.0f);
    VALUE(Engine::Curve, _oscStabilCurve, Engine::Curve::Linear());
    VALUE(Engine::Vector3, _minOscillations);  // degrees of tilt while it settles
    VALUE(Engine::Vector3, _maxOscillations);  // and while it crosses
    VALUE(float, _oscMaxHeight, 0.0f);
    VALUE(float, _helmetOscMult, 0.1f);
    VALUE(int, _skiddingChance, 50);  // percent
    VALUE(float, _hillJumpForce, 4.0f);

    const RunnerSpline* _runnerSpline = nullptr;
    RunnerCameraManager* _runnerCameraManager = nullptr;
    CarTurnsDetector* _carTurnsDetector = nullptr;
    Engine::Ref<CarVariantScript> _carVariantScript;
    CarWheelEffectsController* _carWheelEffectsController = nullptr;
    Engine::Vector3 _defaultColliderCenter;

    bool _carStarted = false;
    bool _isInAir = false;
    bool _isJumping = false;
    const Trampoline* _lastTrampoline = nullptr;
    int _thisSide = 1;  // where it is going
    float _thisSideDrag = 0.0f;
    bool _isOscillating = false;   // changes the lane or settles
    bool _isChangingSide = false;  // hasn't begun to settle
    bool _onNewSide = false;
    bool _mayStab = false;
    float _oscillationRatio = 0.0f;  // the wobble
    float _prevOscillationRatio = 0.0f;
    float _maxOscRatio = 1.0f;
    float _destabilisationRatio = 0.0f;

    // Of the present change.
    float _stabSideDrag = 0.0f;
    float _offroadSideDrag = 0.0f;
    float _oscSideChangeDrag = 0.0f;
    float _oscGainInSpeed = 0.0f;
    float _oscGainOutSpeed = 0.0f;
    float _rotationToSideSpeedK = 0.0f;
    float _oscLerpTime = 1.0f;
    float _oscLerpTimer = 0.0f;
    float _oscLerpRatio = 0.0f;
    float _oscSpringSpeed = 0.0f;
    Engine::Vector3 _thisOscillations;
};

}
