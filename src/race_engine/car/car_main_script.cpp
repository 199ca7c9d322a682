/*
 * Takes one car through a race: builds its model, follows its progress along the spline, changes
 * effects and boost with the road surface, and brings it to rest behind the finish. Initialize
 * finds the parts that the later calls use, so it comes first. From StartRace on, a physics step
 * updates the progress before it judges the finish, the road part and the road limit. A new
 * surface passes through SetRoadType to DecideBuff, which may start RunBuff or ChargeBuff; these
 * go on frame by frame until _buffSegmentEnd tells them that their surface is over.
 */
#include "race_engine/car/car_main_script.h"

#include "engine/scene/smooth_steps.h"
#include "engine/scene/world.h"
#include "model/car.h"
#include "race_engine/car/car_object_behaviour.h"
#include "race_engine/car/car_props_collider.h"
#include "race_engine/car/car_shadow_controller.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/car/car_stats_reader.h"
#include "race_engine/car/car_transition_script.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/car/car_wheel_effects_controller.h"
#include "race_engine/car/pilot_controller.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/car_path_finder.h"
#include "race_engine/driving/car_turns_detector.h"
#include "race_engine/driving/race_manager.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarMainScript)

using namespace Engine;
using namespace Tavren::Models;

namespace {
constexpr float ModelScale = 1.05f;
constexpr float FinishTargetProgress = 0.98f;  // from here on the car steers to its place behind the finish
constexpr float BreakingSquare = 3.0f;         // squared distance to that place at which it begins to brake
constexpr float StandingSpeed = 0.1f;          // less counts as having stopped there
constexpr float FinishDriftAngle = 95.0f;      // degrees

// How far cars drift on a surface that isn't theirs.
float SlipperyFactorOf(SurfaceType surface) {
    switch (surface) {
        case SurfaceType::OffRoad:
            return 1.15f;
        case SurfaceType::Icy:
            return 1.3f;
        case SurfaceType::Rainy:
            return 1.45f;
        // Plain and whatever else isn't listed drift no more than at home.
        default:
            return 1.0f;
    }
}
}

CarMainScript::CarMainScript() = default;
CarMainScript::~CarMainScript() = default;

// --- setting up

void CarMainScript::Initialize(Race_Manager& raceManager, Setup setup) {
    _raceManager = raceManager;
    _setup = std::move(setup);
    _carSplinePercent = _setup.CarPercent;
    _lapsCount = _setup.CarLaps;
    // A slot at 0.95 of the spline with -1 laps would give -0.05, just short of a start at 0.
    _carTrackPercent = _carSplinePercent + float(_lapsCount);

    // The pointer's own type decides what is searched for, so a further part needs only its member
    // and one more call below.
    const auto find = [this]<class T>(T*& part) { part = Object().Find<T>(true); };
    find(CarStats_Reader);
    find(CarPathFinder);
    find(CarController);
    find(CarTurnsDetector);
    find(CarVisuals_Script);
    find(PropsColliderScript);
    find(PilotController);

    // The model goes into the container of CarVisuals_Script, so the parts have to be found
    // before. Its template must carry a CarVariantScript, which is used on the next line without a
    // check.
    const Ref<CarObjectBehaviour> model =
        _setup.CarResources->InstantiateSafe(CarVisuals_Script->CarContainer_Tr.Get());
    SetCarVariant(*model->Object().Get<Tumble::CarVariantScript>());
    if (PilotObjectBehaviour* pilot = Object().Find<PilotObjectBehaviour>(true))
        pilot->ApplyMaterial(_setup.CarResources->PilotMaterial);
    _buffUsesLeft = CarLevel()->UseCount;
    raceManager.UpdateBuffCount(_buffUsesLeft);

    CarStats_Reader->Initialize(raceManager, *this,
                                {.PilotCoreValues = RaceSubject() ? RaceSubject()->PilotCoreValues : PilotCoreValues{},
                                 .HiEnd = _setup.HiEnd,
                                 .LowEnd = _setup.LowEnd,
                                 .CarLevel = _setup.CarLevel,
                                 .BaseBuffFactor = _setup.BaseBuffFactor});
    CarPathFinder->Initialize(*this, raceManager.PathfindersTracker(), _setup.CarPercent);
    CarController->Initialize(raceManager, *this);
    CarVisuals_Script->Initialize(*this);
}

void CarMainScript::SetCarVariant(Tumble::CarVariantScript& variant) {
    CarVariantScript = variant;
    CarWheelEffectsController = variant.CarWheelEffectsController;
    CarTransitionScript = variant.CarTransitionScript;
    CarShadowController = variant.ShadowController;
    UniqueVehicleBehaviour = variant.UniqueVehicleBehaviour;
    variant.CarMainScript = *this;
    // Multiplies the scale the model brings with it, so calling this twice for one model would
    // enlarge it twice.
    variant.Object().SetLocalScale(variant.Object().LocalScale() * ModelScale);
    _carType = variant.CarType;
    CarWheelEffectsController->CarType = _carType;

    // The functions read the car's state afresh at each call, so it doesn't matter that
    // CarPathFinder and CarController are initialized only later. They hold this script by a bare
    // pointer and mustn't be called once it is gone.
    if (UniqueVehicleBehaviour)
        UniqueVehicleBehaviour->Initialize(UniqueParametersProvider::Core(
            {.RoadWidth = CarPathFinder->RoadWidth(),
             .CarBody = variant.CarBody_Tr.Get(),
             .BodyTransformBehaviourParameters = variant.BodyTransformBehaviourParameters(),
             .CarXFunction = [this] { return CarPathFinder->CarRoadXOffset(); },
             .CarSpeedFunction = [this] { return CarController->ThisSpeed(); },
             .IsCarInAirFunction = [this] { return CarWheelEffectsController->CarInAir(); },
             .LocalVelocityFunction = [this] { return CarController->LocalVelocity(); },
             .IsBuffActiveFunction = [this] { return _buffActivated; }}));
    CarWheelEffectsController->InitializeCore(_raceManager.Get(), _setup.TrailsSpawnParent, MaskOf(Layer::Road),
                                              MaskOf(Layer::Ground));
    CarTransitionScript->Initialize(this);
    variant.Initialize();
    if (CarShadowController) CarShadowController->Initialize(ResourceType::Core);
}

void CarMainScript::SetupFacePreviewCamera() {
    // The race's own camera doesn't see that layer.
    if (!_playerFacePreviewCamera) return;
    _playerFacePreviewCamera->SetActive(true);
    CarVisuals_Script->SetPlayerFacePreviewLayerToRenders();
}

// Passes the controller on to parts and model, which exist only after Initialize. Before
// SetupRoad, so that the first surface is already heard.
void CarMainScript::SetSoundController(Tumble::CarSoundsController& controller) {
    CarSoundsController = controller;
    CarController->SetSoundController(controller);
    CarWheelEffectsController->SetSoundController(controller);
    CarTransitionScript->SetSoundController(controller);
    if (PropsColliderScript) PropsColliderScript->SetSoundController(controller);
    CarVariantScript->SetSoundController(controller);
}

// Enabling the script starts the physics steps that OnWake held back. _countDownCompleted releases
// a RunBuff that began on the grid and has been waiting for the start.
void CarMainScript::StartRace() {
    SetEnabled(true);
    _countDownCompleted = true;
    if (IsPlayerCar) _raceManager->SetActiveBar(_buffActivated);
    CarController->StartRace();
    if (PilotController) PilotController->EnableHelmetLook();
}

Race_Manager& CarMainScript::RaceManager() const {
    return *_raceManager;
}

const std::vector<CheckPoint>& CarMainScript::CheckPoints() const {
    // The method returns a reference, so the empty list has to outlive the call; cars without a
    // plan share this one.
    static const std::vector<CheckPoint> none;
    return RaceSubject() ? RaceSubject()->CheckPoints : none;
}

const Tumble::CarSound& CarMainScript::CarSound() const {
    return UniqueVehicleBehaviour ? UniqueVehicleBehaviour->UniqueCarSound() : _carSound;
}

// --- where it is

void CarMainScript::OnPhysicsStep() {
    const float before = _carProgress;
    UpdateProgress();
    if (!_raceManager->EndlessRace) {
        // The target is fixed one step before the car can finish, even if a single step leads from
        // 0.97 past 1, because FinishDrive needs it. Once set it isn't asked for again.
        if (!_finishTarget && _carProgress >= FinishTargetProgress) {
            _finishTarget = _raceManager->GetFinishPosition();
            CarPathFinder->SetFinishTarget(*_finishTarget);
        } else if (!_carFinished && _carProgress >= 1.0f) {
            // The line lay between two steps.
            const float overshoot = before < 1.0f ? (_carProgress - 1.0f) / (_carProgress - before) : 1.0f;
            // Takes off the part of the step driven beyond the line: from 0.999 to 1.003 the
            // overshoot is 0.003 / 0.004, so the time lies 0.75 steps back. If the line was
            // already passed in the step that fixed the target, a whole step comes off.
            Finish(_raceTime - overshoot * Time::PhysicsStep());
        }
    }
    _raceTime += Time::PhysicsStep();
    // At most one part is entered in a step; a second one passed in the same step follows in the
    // next. The wait only looks forward, so a car pushed back keeps the surface it reached last.
    if (_enableRoadTypes && _carTrackPercent >= _nextRoadTypePercent) {
        SetRoadType(_roadParts[_roadTypeIndex], false);
        AwaitRoadPart(_roadTypeIndex + 1);
    }
    UpdateRoadLimit();
}

void CarMainScript::UpdateProgress() {
    // A step is far shorter than half the spline, so a larger jump can only be the seam: from 0.99
    // to 0.01 is -0.98 and adds a lap, the way back takes it off again. The old percent must still
    // be in _carSplinePercent here.
    const float percent = CarPathFinder->Current_Percent();
    // Over the spline's seam, forwards or, pushed by others, back.
    if (percent - _carSplinePercent < -0.5f) ++_lapsCount;
    if (percent - _carSplinePercent > 0.5f) --_lapsCount;
    _carSplinePercent = percent;
    _carTrackPercent = percent + float(_lapsCount);
    const float length = _setup.FinishPercent - _setup.StartPercent;
    // With a start at 0.1 and a finish at 2.1, track percent 1.1 gives 0.5. Cars behind the start
    // count as 0, and so does a race without length, which would otherwise divide by zero.
    _carProgress = length != 0.0f ? std::max((_carTrackPercent - _setup.StartPercent) / length, 0.0f) : 0.0f;
    if (IsPlayerCar) _raceManager->PlayerProgressProperty.Set(_carProgress);
}

// Listeners are told last, when the car already counts as finished and its last drive has been
// started. CarPlace goes out as it stands at that moment.
void CarMainScript::Finish(float time) {
    _carFinished = true;
    CarStats_Reader->CarFinished();
    CarController->CarFinished();
    if (PilotController) PilotController->DisableHelmetLook();
    StartRoutine(FinishDrive());
    _onCarFinishedSubject.Emit({IsPlayerCar, CarPlace, time, RaceSubject()});
}

// Rolls to its place and throws its tail round as it stops. There it stops dead, and is seen to come to rest.
Routine CarMainScript::FinishDrive() {
    // Measured on the ground plane only, so a target at another height can still be reached.
    // Squared, like BreakingSquare: 3 means about 1.73 units.
    const auto squareDistance = [this] {
        const Vector3 way = _finishTarget->Position() - Object().Position();
        return way.X * way.X + way.Z * way.Z;
    };
    SmoothSteps& seen = *CarVisuals_Script->CarContainer_Tr->Get<SmoothSteps>();
    const Vector3 forward = Object().Forward();
    float distance = squareDistance();
    while (distance > BreakingSquare) {
        co_await NextFrame();
        distance = squareDistance();
    }
    // The tail's side follows from which way the car has turned between the line and the braking
    // point; it is chosen once, so the drift can't flip while braking.
    const float side = SignedAngle(Object().Forward(), forward, Vector3::Up()) >= 0.0f ? -1.0f : 1.0f;
    float last = std::numeric_limits<float>::max();
    const auto stands = [this] { return CarController->LocalVelocity().SqrLength() < StandingSpeed * StandingSpeed; };
    // Ends at the place itself, when the distance grows again because the car has passed it, or
    // when the car stands short of it. Without the last two the routine might never end.
    while (distance > 0.0f && distance <= last && !stands()) {
        last = distance;
        // Distance over speed is the time still needed at the present pace: 1.5 units at speed 3
        // give 0.5.
        seen.ComeToRest(std::sqrt(distance) / CarController->ThisSpeed());
        co_await NextFrame();
        distance = squareDistance();
        const float share = distance / BreakingSquare;
        CarStats_Reader->FinishSpeedMult = Clamp01(share);
        // The nearer, the slower and the further round: at a squared distance of 1.5 the share is
        // 0.5, which halves the speed and turns the car by 47.5 degrees. A share above 1 would
        // turn it to the wrong side and is left out.
        if (share <= 1.0f) CarController->FinishDrift_Angle = (1.0f - share) * side * FinishDriftAngle;
    }
    // However the loop ended, everything is brought to zero here, so a car that missed its place
    // stops as well.
    CarWheelEffectsController->StopSkidding();
    CarStats_Reader->FinishSpeedMult = 0.0f;
    CarController->FullStopOnFinish();
    seen.ComeToRest(0.0f);
    CarWheelEffectsController->FullStopOnFinish();
    CarVariantScript->SetEnabled(false);
    if (CarSoundsController) CarSoundsController->FullStopOnFinish();
}

// --- what it drives on

void CarMainScript::SetupRoad() {
    // The starts must ascend, since the search below is a binary one.
    for (const auto& part : _raceManager->RoadPartsHolder().RoadPartInfos()) {
        _roadParts.push_back(part->RoadType);
        _roadStarts.push_back(part->RoadStartPercent);
    }
    _enableRoadTypes = !_roadParts.empty();
    if (_enableRoadTypes) {
        // The first part that begins ahead of the car; the one before it is under its wheels.
        const auto next = std::size_t(std::ranges::upper_bound(_roadStarts, _carSplinePercent) - _roadStarts.begin());
        // With starts 0, 0.3 and 0.7, a car at 0.5 gets next = 2 and stands on part 1. A car
        // before the first start gets next = 0 and wraps round to the last part, which reaches
        // over the seam.
        const SurfaceType surface = _roadParts[(next + _roadParts.size() - 1) % _roadParts.size()];
        // Forced, because the surface may equal the initial Plain and would then be passed over,
        // with no effects or boost set up.
        SetRoadType(surface, true);
        // Must be set before AwaitRoadPart, which adds a lap if no further part begins on this
        // one.
        _roadTypeLaps = _lapsCount;
        AwaitRoadPart(next);
        CarStats_Reader->SetStartAccelerationState(surface);
    }
    UpdateRoadLimit();
}

// Sets the track percent at which the next part begins. After the last part it goes on with the
// first, a lap later: a start of 0.1 awaited on lap 2 gives 2.1.
void CarMainScript::AwaitRoadPart(std::size_t index) {
    if (index == _roadParts.size()) {
        index = 0;
        ++_roadTypeLaps;
    }
    _roadTypeIndex = index;
    _nextRoadTypePercent = _roadStarts[index] + float(_roadTypeLaps);
}

void CarMainScript::SetRoadType(SurfaceType newRoadType, bool force) {
    const SurfaceType before = ThisRoadType();
    if (!force && newRoadType == before) return;
    const bool isWater = newRoadType == SurfaceType::Rainy;
    if (isWater != (before == SurfaceType::Rainy)) {
        // This holds on tracks without limit segments; on the others UpdateRoadLimit, which both
        // callers run afterwards, sets the value anew.
        CarController->TrackLimit_B = isWater;
        if (isWater) {
            CarTransitionScript->InWater();
            if (CarShadowController) CarShadowController->InWater();
        } else {
            CarTransitionScript->OutWater();
            if (CarShadowController) CarShadowController->OutWater();
        }
    }
    if (CarSoundsController) {
        CarSoundsController->StopRoadEffects();
        CarSoundsController->StartRoadEffects(newRoadType);
    }
    // Before DecideBuff, which reads the new surface from this property.
    _roadTypeProperty.Set(newRoadType);
    DecideBuff();
    CarWheelEffectsController->StopRoadEffects();
    CarWheelEffectsController->StartRoadEffects(newRoadType, force);
    CarVisuals_Script->SetRoadType(_buffActivated, force);
    const bool isHome = newRoadType == _carType;
    // Before the start the arrows stay hidden here; RunBuff shows them itself once the countdown
    // is over.
    SetArrows(isHome && CanBuff() && _countDownCompleted);
    CarStats_Reader->SlipperyFactor = isHome ? 1.0f : SlipperyFactorOf(newRoadType);
}

void CarMainScript::UpdateRoadLimit() {
    const Tavren::Services::RoadLimits& limits = TrackElements().Attributes->Limits;
    if (limits.RoadLimitSegments.empty()) return;  // there only water counts
    CarController->TrackLimit_B = ThisRoadType() == SurfaceType::Rainy || limits.IsNarrowAt(_carSplinePercent);
}

// --- the boost

bool CarMainScript::CanBuff() const {
    // Infinity ignores the count, which RunBuff lowers for it too and which may therefore fall
    // below zero.
    return _buffUsesLeft > 0 || CarLevel()->MechanicsType == MechanicsType::Infinity;
}

void CarMainScript::DecideBuff() {
    // Ends a boost or charge from the surface before at its next check. It has to come first, as
    // the routines started below clear the flag for their own run.
    _buffSegmentEnd = true;
    // Away from home the surface's own factor applies. At home the car gets 0 while a charger
    // still loads or no use is left; otherwise RunBuff sets the factor, and one that is already
    // running isn't started twice.
    if (ThisRoadType() != _carType) {
        SetThisRoadBuff();
    } else if (CarLevel()->MechanicsType == MechanicsType::Charger && !_isLoaded) {
        CarStats_Reader->SetRoadType(ThisRoadType(), 0.0f);
        StartRoutine(ChargeBuff());
    } else if (!CanBuff()) {
        CarStats_Reader->SetRoadType(ThisRoadType(), 0.0f);
    } else if (!_buffActivated) {
        StartRoutine(RunBuff());
    }
}

float CarMainScript::SetThisRoadBuff() {
    const float factor = CarStats_Reader->SFactor(ThisRoadType());
    CarStats_Reader->SetRoadType(ThisRoadType(), factor);
    return factor;
}

// The flag, the wheel effects and the sounds change together here, so that they can't disagree.
void CarMainScript::SetBuffActivated(bool isActivated) {
    _buffActivated = isActivated;
    CarWheelEffectsController->BuffActivated = isActivated;
    if (CarSoundsController) CarSoundsController->SetBuffActivated(isActivated);
}

// Until its distance is used up or the surface ends; without a limit of its own until the surface ends.
Routine CarMainScript::RunBuff() {
    const MechanicsType mechanics = CarLevel()->MechanicsType;
    const bool hasDistance = mechanics == MechanicsType::Simple || mechanics == MechanicsType::Accumulator;
    SetBuffActivated(true);
    // Distances count from here as shares of the race, not of a lap.
    const float start = _carProgress;
    const float factor = SetThisRoadBuff();
    if (IsPlayerCar) {
        if (mechanics == MechanicsType::Infinity) CarVisuals_Script->SetInfinityMode();
        _raceManager->UpdateBuffCount(_buffUsesLeft);
    }
    // Cleared before the wait, so that the boost set up on the grid is still valid when the race
    // starts.
    _buffSegmentEnd = false;
    int steps = 1;
    co_await Until([this] { return _countDownCompleted; });
    SetArrows(true);
    while (!_buffSegmentEnd) {
        const float driven = _carProgress - start;
        if (mechanics == MechanicsType::Accumulator) {
            const auto [count, stepFactor] =
                CarExtensions::AccumulateInfo(*CarLevel(), driven, _setup.BaseBuffFactor, factor);
            // The first step already has its factor from SetThisRoadBuff; afterwards glow, factor
            // and arrows are touched only when the step number changes, not in each frame.
            if (std::exchange(steps, count) != count) {
                if (CarVariantScript->AccumGlowAnim) CarVariantScript->AccumGlowAnim->Play();
                CarStats_Reader->SetRoadType(ThisRoadType(), stepFactor);
                SetArrows(true, driven, count);
            }
        }
        if (hasDistance) {
            // With a UseDistanceFactor of 0.2, 0.05 of the race driven fills a quarter of the bar;
            // at 0.2 the boost is used up.
            const float used = driven / CarLevel()->UseDistanceFactor;
            if (IsPlayerCar) _raceManager->UpdateBuffBar(used);
            if (used >= 1.0f) break;
        }
        co_await NextFrame();
    }
    // Only when the distance ran out on the home surface. If the surface ended, DecideBuff has
    // already set the factor of the new one, and a 0 here would wipe it out.
    if (!_buffSegmentEnd) CarStats_Reader->SetRoadType(ThisRoadType(), 0.0f);
    CarVisuals_Script->SetRoadType(false, false);
    SetBuffActivated(false);
    // A use is spent whole, even if the surface ended before its distance was driven.
    --_buffUsesLeft;
    SetArrows(false);
    if (IsPlayerCar) {
        _raceManager->SetActiveBar(false);
        if (hasDistance) _raceManager->UpdateBuffCount(_buffUsesLeft);
    }
}

// The charge is kept between home surfaces. The boost itself begins on the next one.
Routine CarMainScript::ChargeBuff() {
    // Only what is driven at home counts: 0.06 on one home surface and 0.05 on the next make 0.11,
    // enough for a ChargeDistanceFactor of 0.1. Both starting values stay fixed, so each frame
    // computes the sum anew.
    const float start = _carProgress;
    const float before = _loadedAmount;
    _buffSegmentEnd = false;
    while (!_buffSegmentEnd && !_isLoaded) {
        _loadedAmount = before + _carProgress - start;
        _isLoaded = _loadedAmount > CarLevel()->ChargeDistanceFactor;
        co_await NextFrame();
    }
}

void CarMainScript::SetArrows(bool isActive) {
    SetArrows(isActive, 0.0f, CarExtensions::IsAccumulator(*CarLevel()) ? 1 : 0);
}

void CarMainScript::SetArrows(bool isActive, float progress, int stepNumber) {
    if (!RaceSubject()) return;
    // A null sprite takes the arrows away. The player's are shown through the race manager, a
    // rival's on its own car.
    const SpritePtr sprite = isActive
                                 ? _raceManager->GetBuffArrowSpriteOrDefault(
                                       stepNumber, _raceManager->GetSurfaceFactor(CarLevel(), progress, ThisRoadType()))
                                 : nullptr;
    if (IsPlayerCar) {
        _raceManager->SetActiveBar(isActive);
        _raceManager->SetBuffArrows(sprite);
    } else {
        CarVisuals_Script->SetBuffArrows(sprite);
    }
}

}
