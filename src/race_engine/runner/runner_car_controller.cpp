/*
 * Moves the car along the road spline and swings it between two lanes. Progress is a share of the
 * road and drives the object itself, while the sideways offset is carried by a child and by the
 * collider's centre. A swipe calls ChangeSide, which sets up the change; the physics steps then
 * build up the wobble, turn it into sideways movement and finally settle it on a spring.
 * Initialize must run before the car can drive, and only once, since it converts lengths in place.
 */
#include "race_engine/runner/runner_car_controller.h"

#include "engine/core/random.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "race_engine/car/car_shadow_controller.h"
#include "race_engine/car/car_transition_script.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/runner/runner_scene_manager.h"

namespace Tumble {

BEHAVIOUR(Trampoline)
BEHAVIOUR(RunnerCarController)

using namespace Engine;

namespace {
constexpr float CalmRatio = 0.1f;

// Zero counts as the right side.
float SignOf(float value) {
    return value >= 0.0f ? 1.0f : -1.0f;
}
}

RunnerCarController::RunnerCarController() = default;
RunnerCarController::~RunnerCarController() = default;

// --- the start

void RunnerCarController::Initialize(RunnerSceneManager& sceneManager, const Template& carTemplate) {
    _runnerSpline = &sceneManager.Spline();
    _runnerCameraManager = &sceneManager.CameraManager();
    _carTurnsDetector = &sceneManager.CarTurnsDetector();
    PrepareModel(carTemplate);
    _coinsCollector->Init(sceneManager);
    _coinsBackCollector->Init(sceneManager);
    _propsBackCollector->Init(sceneManager);

    // It waits beside the right lane.
    _thisSideDrag = 2.0f * _roadSideDrag;
    _sideDragTr->SetLocalPosition(Vector3::Right() * _thisSideDrag);
    // The start flips the side, so -1 here sends the car into the right lane.
    _thisSide = -1;
    for (Value<float>* length : {&_acceleration, &_thisMoveSpeed, &_normalMoveSpeed, &_startCarProgress})
        *length = _runnerSpline->RecalculateOffset(*length);
    _carTurnsDetector->SetupTurnsThresholds(_turnOnThreshold, _turnOffThreshold);
    // Kept before the first shift, because later centres are worked out from it and must not add
    // up.
    _defaultColliderCenter = _carCollider->Center();
    _carCollider->SetCenter(_defaultColliderCenter + Vector3::Right() * _thisSideDrag);
    _carVariantScript->Initialize();
    _carVariantScript->SetSoundController(*_carSoundsController);
    _carVariantScript->RaceStarted();

    CarProgress = _startCarProgress;
    const SplineSample start = _runnerSpline->GetSampleByPercent(CarProgress);
    Object().SetPosition(start.Position);
    Object().SetRotation(start.Rotation());
    _runnerCameraManager->UpdateCameraTrs(_thisSideDrag, CarProgress);
    _swipeDetector->OnSwipeLeftAction = [this] { MoveLeft(); };
    _swipeDetector->OnSwipeRightAction = [this] { MoveRight(); };
}

void RunnerCarController::PrepareModel(const Template& carTemplate) {
    // The model hangs below the tilting object, so it leans with it while the body that follows
    // the road stays upright.
    _carVariantScript = Copy<CarVariantScript>(&carTemplate, _oscillationTr.Get());
    _carVariantScript->Object().SetLocalPosition({0.0f, 0.0f, _carGFXLocalZ});
    _carVariantScript->Object().SetLocalRotation({});
    _pilotController->Initialize(*_carVariantScript->PlayerPlace_Tr);
    _carWheelEffectsController = _carVariantScript->CarWheelEffectsController;
    _carWheelEffectsController->InitializeCore(nullptr, nullptr, MaskOf(Layer::Road), 0);
    _carWheelEffectsController->SetSoundController(*_carSoundsController);
    if (_carVariantScript->ShadowController) _carVariantScript->ShadowController->Initialize(ResourceType::Core);
    _carVariantScript->CarTransitionScript->Initialize(nullptr);
}

// --- what the player does

bool RunnerCarController::StartMove() {
    // Only the first call gets past this line.
    if (std::exchange(_carStarted, true)) return false;
    if (_startHint) _startHint->SetActive(false);
    ChangeSide(true);
    return true;
}

void RunnerCarController::MoveLeft() {
    // The first swipe merely starts the car, whichever way it goes. Later ones count only when the
    // car is heading for the other lane.
    if (Enabled() && !StartMove() && _thisSide >= 0) ChangeSide(false);
}

void RunnerCarController::MoveRight() {
    if (Enabled() && !StartMove() && _thisSide <= 0) ChangeSide(false);
}

void RunnerCarController::ChangeSide(bool startChange) {
    if (startChange || _isOscillating) {
        // Interrupting a change adds half the present wobble: at 0.8 the next one is wilder by
        // 0.4. Repeated swipes add up, and a change from rest starts again at zero.
        _destabilisationRatio += std::fabs(_oscillationRatio) * 0.5f;
    } else {
        _destabilisationRatio = 0.0f;
        _thisSideDrag = _roadSideDrag * float(_thisSide);
    }
    const float wildness = Clamp01(_destabilisationRatio);
    // Halfway to the wildest, a range of 0.3 to 0.42 gives 0.36.
    const auto pick = [wildness](const Value<Range>& range) { return Lerp(range->X, range->Y, wildness); };
    _maxOscRatio = 1.0f + wildness;
    _oscLerpTime = pick(_oscLerpTimeRange);
    _stabSideDrag = pick(_stabSideDragRange);
    _offroadSideDrag = pick(_offroadSideDragRange);
    _oscGainInSpeed = pick(_oscGainInSpeedRange);
    _oscGainOutSpeed = pick(_oscGainOutSpeedRange);
    _oscSideChangeDrag = pick(_oscSideChangeDragRange);
    _thisOscillations = _maxOscillations;
    // Must be asked before the flag is set below: only an interrupted change skids at once.
    if (_isOscillating) _carWheelEffectsController->StartSkidding();

    // The settling starts afresh, but the wobble itself is kept, so an interrupted swing goes on
    // without a jerk.
    _oscLerpRatio = _oscLerpTimer = _oscSpringSpeed = 0.0f;
    _mayStab = _onNewSide = false;
    _isOscillating = _isChangingSide = true;
    // Flipped last, as the lane set above is that of the old side.
    _thisSide = -_thisSide;
    _rotationToSideSpeedK = _rotationToSideSpeedChangeK;
}

void RunnerCarController::StopChangingSide() {
    _isOscillating = false;
    _oscillationRatio = 0.0f;
    // Removes what is left of the offset, so the next change starts from the exact middle of the
    // lane.
    _thisSideDrag = _roadSideDrag * float(_thisSide);
    _carWheelEffectsController->StopSkidding();
}

// --- each step

void RunnerCarController::OnPhysicsStep() {
    if (!_runnerSpline) return;
    // The camera is led even before the start, while the car waits.
    _runnerCameraManager->UpdateCameraTrs(_thisSideDrag, CarProgress);
    if (!_carStarted) return;
    UpdateAir();
    if (_isOscillating) Oscillate();
    MoveCar();
    if (_isOscillating && !_isInAir) MoveSide();
    // Stored after MoveSide, because CheckStab compares the wobble with that of the step before.
    _prevOscillationRatio = _oscillationRatio;
    _carTurnsDetector->DetectTurns(CarProgress);
    const SplineSample here = _runnerSpline->Spline().Evaluate(CarProgress);
    _coinsBackCollector->SetPos(here);
    _propsBackCollector->SetPos(here);
}

void RunnerCarController::UpdateAir() {
    const bool isInAir = _carWheelEffectsController->CarInAir();
    // Lands only in the step in which the car goes from air to ground.
    if (std::exchange(_isInAir, isInAir) && !isInAir) Land();
}

void RunnerCarController::Land() {
    if (_isOscillating) _carWheelEffectsController->StartSkidding();
    // The lane under it is where it stays.
    if (SignOf(_thisSideDrag) != SignOf(float(_thisSide))) ChangeSide(false);
}

void RunnerCarController::Oscillate() {
    // Crossing goes on in the air, where the wobble fades, but settling waits for the ground.
    if (_isChangingSide)
        ChangeOscillation();
    else if (!_isInAir)
        SettleOscillation();
    ShowOscillation();
}

void RunnerCarController::ChangeOscillation() {
    const float seconds = Time::PhysicsStep();
    const float side = float(_thisSide);
    _onNewSide = TriggerRiched(_oscSideChangeDrag * side, _thisSideDrag);
    if (_isInAir)
        _oscillationRatio = MoveTowards(_oscillationRatio, 0.0f, _oscStabilInAir * seconds);
    else
        _oscillationRatio += (_onNewSide ? -_oscGainOutSpeed : _oscGainInSpeed) * side * seconds;
}

void RunnerCarController::SettleOscillation() {
    const float seconds = Time::PhysicsStep();
    _oscLerpTimer += seconds;
    _oscLerpRatio = _oscLerpTimer / _oscLerpTime;
    const float springLerp = Lerp(_oscSpringLerpRange->X, _oscSpringLerpRange->Y, _oscLerpRatio);
    // The spring speed chases a fraction of the wobble and is taken off it in the next step. The
    // lag lets the wobble swing past zero before it dies down.
    _oscillationRatio -= _oscSpringSpeed;
    _oscSpringSpeed = Lerp(_oscSpringSpeed, _oscillationRatio * _oscSpringMult, seconds * springLerp);
    // Both are needed: the time must be up and the wobble small, or the tilt would snap to level.
    if (_oscLerpRatio >= 1.0f && std::fabs(_oscillationRatio) < CalmRatio) StopChangingSide();
}

void RunnerCarController::ShowOscillation() {
    // Limits the stored value as well, so the next step goes on from the clamped wobble.
    _oscillationRatio = Clamp(_oscillationRatio, -_maxOscRatio, _maxOscRatio);
    _pilotController->AddHelmetZRotation(SignOf(_oscillationRatio) * _helmetOscMult);
    // While crossing, the settling ratio is 0, so by default the full tilt shows; it fades as the
    // ratio nears 1.
    _oscillationTr->SetLocalAngles(
        Lerp(_thisOscillations * _oscillationRatio, Vector3{}, _oscStabilCurve.Get()(_oscLerpRatio)));
    _carVariantScript->Object().SetLocalPosition(
        {0.0f, std::min(std::fabs(_oscillationRatio), 1.0f) * _oscMaxHeight, _carGFXLocalZ});
}

void RunnerCarController::MoveCar() {
    const float seconds = Time::PhysicsStep();
    _thisMoveSpeed = std::min(_thisMoveSpeed + _acceleration * seconds, _normalMoveSpeed.Get());
    // Speeds are shares a second: 10 metres a second on 200 metres of road is 0.05, or 0.001 in a
    // step of 0.02 seconds.
    CarProgress += _thisMoveSpeed * seconds;
    _carSoundsController->SetEngineSounds(_thisMoveSpeed / _normalMoveSpeed);

    const SplineSample road = _runnerSpline->GetSampleByPercent(CarProgress);
    _carRb->MovePosition({road.Position.X, HeightOver(road.Position.Y), road.Position.Z});
    const Quaternion heading = road.Rotation();
    const float off = Angle(Object().Rotation(), heading);
    const float turn = _rotationSpeed * seconds;
    // At 180 degrees a second and steps of 0.02 seconds it may turn 3.6 degrees; when 9 are
    // missing, it goes 0.4 of the way. The first case also avoids dividing by zero.
    _carRb->MoveRotation(off <= turn ? heading : Slerp(Object().Rotation(), heading, turn / off));
}

// In a jump it rises and falls freely. Otherwise it stays on the road: hills would throw it up a little, again and
// again, and nobody steers in the air.
float RunnerCarController::HeightOver(float ground) {
    const float own = Object().Position().Y;
    // Right after the push the car is still at ground level, so the upward speed is what keeps the
    // jump alive.
    _isJumping = _isJumping && (own > ground || _carRb->Velocity().Y > 0.0f);
    if (_isJumping) return std::max(own, ground);
    // Clears the fall that would otherwise build up; MovePosition does the driving.
    _carRb->SetVelocity({});
    return ground;
}

void RunnerCarController::MoveSide() {
    // The wobble acts as sideways speed: a full one at 2.6 moves the car 0.052 metres in 0.02
    // seconds.
    _thisSideDrag = Clamp(_thisSideDrag + _rotationToSideSpeedK * _oscillationRatio * Time::PhysicsStep(),
                          -_maxSideDrag, _maxSideDrag.Get());
    // Settling draws only the shown place towards the lane. The stored offset keeps following the
    // wobble.
    const Vector3 shown = Vector3::Right() * Lerp(_thisSideDrag, _roadSideDrag * float(_thisSide), _oscLerpRatio);
    _sideDragTr->SetLocalPosition(shown);
    _carCollider->SetCenter(_defaultColliderCenter + shown);
    if (_isChangingSide) CheckStab();
}

// It may settle once it has leant back, or has gone too far.
void RunnerCarController::CheckStab() {
    // Having leant back, it steers more slowly and tilts by the smaller angles.
    if (_onNewSide && SignOf(_oscillationRatio) != SignOf(_prevOscillationRatio)) {
        _mayStab = true;
        _rotationToSideSpeedK = _rotationToSideSpeedStabK;
        _thisOscillations = _minOscillations;
    }
    if (!_mayStab) {
        _mayStab = _onNewSide && std::fabs(_thisSideDrag) >= std::fabs(_offroadSideDrag);
        return;
    }
    // It must also come back within this distance of the middle, 0.3 metres in a calm change,
    // before the spring takes over.
    if (std::fabs(_thisSideDrag) > std::fabs(_stabSideDrag)) return;
    _isChangingSide = false;
    // Draws 0 to 99, so a chance of 0 never skids and 100 does each time.
    if (SharedRandom::Between(0, 100) < _skiddingChance) _carWheelEffectsController->StartSkidding();
}

bool RunnerCarController::TriggerRiched(float min, float max) {
    // From 0.05, an offset of 0.3 has got there, but -0.3 has not.
    return SignOf(min) == SignOf(max) && std::fabs(min) <= std::fabs(max);
}

// --- trampolines and the finish

// Gems are triggers as well. Each collider of the car tells of the same trampoline.
void RunnerCarController::OnTriggerEnter(Collider& other) {
    const Trampoline* trampoline = other.Object().Get<Trampoline>();
    // The last trampoline is remembered until another is touched, so one throws the car only once
    // in a row. Objects without a Trampoline leave it as it is.
    if (trampoline && std::exchange(_lastTrampoline, trampoline) != trampoline) Jump();
}

void RunnerCarController::Jump() {
    // Without this flag HeightOver would wipe out the push in the next step.
    _isJumping = true;
    _carRb->AddVelocityAt(Vector3::Up() * _hillJumpForce, _jumpForceApplyTr->Position());
}

void RunnerCarController::OnFinishRiched() {
    // MoveLeft and MoveRight ask for this, so swipes have no effect from here on.
    SetEnabled(false);
    _carWheelEffectsController->StopSkidding();
    _carSoundsController->SetEngineSounds(0.0f);
    _runnerFinishController->StartFinishDrift(*_pilotController);
}

}
