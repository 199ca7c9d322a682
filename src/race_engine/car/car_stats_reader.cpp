/*
 * On a physics step it turns stored inputs into the acceleration, top speed and drift of the
 * controller and the steering of the path finder. The setters mostly store values for the next
 * step, which starts from the surface's base value, may add a share for the wanted place and then
 * applies the surface factor and the balance value. Initialize has to come first, because the
 * setters for road and place use what it stores. Once CarFinished is called, the step ignores
 * these inputs and scales one kept speed instead.
 */
#include "race_engine/car/car_stats_reader.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "model/car.h"
#include "model/cards.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/car_path_finder.h"
#include "race_engine/driving/race_manager.h"

namespace Tumble {

BEHAVIOUR(CarStatsReader)

using namespace Engine;
using Tavren::Models::SurfaceTime;
using Tavren::Models::SurfaceType;

namespace {
constexpr float MinFactorDifference = 0.0001f;  // less counts as none
constexpr float MinAcceleration = 0.5f;         // a car that is held back still comes to its speed
constexpr float FinishAcceleration = 5.0f;
constexpr float PlaceRatioSpeed = 0.5f;  // a second
constexpr float HighCardSpeed = 0.2f;    // above the own one
constexpr float WorstSteering = 0.75f;
constexpr float DriftMultLerp = 2.0f;  // a second
}

CarStatsReader::CarStatsReader() = default;
CarStatsReader::~CarStatsReader() = default;

void CarStatsReader::Initialize(Race_Manager& raceManager, CarMainScript& car, Setup setup) {
    _raceManager = raceManager;
    _car = &car;
    _controller = car.CarController;
    _pathFinder = car.CarPathFinder;
    _setup = std::move(setup);
    // Read from _setup, since the parameter has been moved from by now. Both cards must be there.
    // Their numbers are copied once, so a later change to a card does not reach the race.
    _lowEndStats = {_setup.LowEnd->MaxSpeed, _setup.LowEnd->Steering};
    _highEndStats = {_setup.HiEnd->MaxSpeed, _setup.HiEnd->Steering};
}

float CarStatsReader::SFactor(SurfaceType type) const {
    return Tavren::Models::CarExtensions::AsSurfaceFactor(*_setup.CarLevel, type) * _setup.BaseBuffFactor;
}

void CarStatsReader::SetRoadType(SurfaceType newRoadType, float factor) {
    const float value =
        Tavren::Models::PilotCoreValuesExtensions::AsSurfaceCoreValue(_setup.PilotCoreValues, newRoadType);
    _baseCarStats = {value, value};
    // Needs the old _surfaceFactor and _currentRoadType, so it has to stand before they are
    // overwritten. For an accumulator it is the old factor minus the new one: from 0.2 to 0.5
    // gives 1.2 - 1 - 0.5 = -0.3, and a multiplier of 0.3.
    const float change = Tavren::Models::CarExtensions::IsAccumulator(*_setup.CarLevel)
                             ? _surfaceFactor - 1.0f - factor
                             : SFactor(_currentRoadType) - SFactor(newRoadType);
    // Without a change of factor the multiplier would be 0 and take the pilot's speed out of the
    // acceleration, so 1 stands in.
    _roadAccelerationMul = std::fabs(change) < MinFactorDifference ? 1.0f : std::fabs(change);
    _surfaceFactor = 1.0f + factor;
    _currentRoadType = newRoadType;
    _useStartAcceleration = false;
    _pathFinder->MayBlockExternalPath = factor > 0.0f;
}

void CarStatsReader::SetStartAccelerationState(SurfaceType roadType) {
    // Holds until the next SetRoadType, which overwrites both values; call this after it.
    _roadAccelerationMul = SFactor(roadType) + 1.0f;
    _useStartAcceleration = true;
}

void CarStatsReader::SetPlacingVariables(float targetPlaceRatio, float placingActivity) {
    TargetPlaceRatio = targetPlaceRatio;
    _placingActivity = placingActivity;
    _pathFinder->MayBlockExternalPath = targetPlaceRatio >= 1.0f;
}

void CarStatsReader::SetDynamicBalanceAddValue(float addVal) {
    _dynamicBalanceAddValue = addVal;
    if (!_dynamicBalanceText || !_dynamicBalanceText->Object().IsActive()) return;
    _dynamicBalanceText->SetText(Format("{0:F1}%", _car->CarProgress() * 100.0f));
    _dynamicBalanceText->SetColor(addVal > 0.0f ? Color{0, 1, 0} : addVal < 0.0f ? Color{1, 0, 0} : Color::White());
}

void CarStatsReader::CarFinished() {
    _carFinished = true;
    // The top speed of the last normal step, not the speed driven. Later calls keep it, as no
    // normal step follows.
    _finishSpeed = _cachedSpeed;
}

void CarStatsReader::OnPhysicsStep() {
    if (!_car) return;
    if (_carFinished) {
        _controller->Acceleration = FinishAcceleration;
        _controller->MaxSpeed = _finishSpeed * FinishSpeedMult;
        _pathFinder->Steering = 1.0f;
        return;
    }
    SetCarStats();
}

void CarStatsReader::SetCarStats() {
    const float seconds = Time::PhysicsStep();
    // A copy, so that the placing share does not add up from step to step and the base stays there
    // for the card comparisons.
    CarStats stats = _baseCarStats;
    if (_raceManager->FinalPlacingActive && _placingActivity > 0.0f) BlendPlacing(stats);
    _hiCard = _baseCarStats.Speed + HighCardSpeed < stats.Speed;
    _normalCard = _baseCarStats.Speed <= stats.Speed;

    const float pilotSpeed = Tavren::Models::PilotCoreValuesExtensions::AsPilotSpeed({stats.Speed}, _currentRoadType);
    const float speedUpTime =
        _useStartAcceleration ? SurfaceTime::StartAccelerationTime : SurfaceTime::AccelerationTime;
    _controller->Acceleration =
        std::max(_dynamicBalanceAddValue + pilotSpeed * _roadAccelerationMul / speedUpTime, MinAcceleration);
    _controller->MaxSpeed = pilotSpeed * _surfaceFactor + _dynamicBalanceAddValue;
    // Handling from 0 to 1 becomes 0.75 to 1 before the surface counts: 0.4 gives 0.85, and with a
    // surface factor of 1.1 the result is 0.935.
    _pathFinder->Steering =
        Clamp01(_surfaceFactor * (WorstSteering + (1.0f - WorstSteering) * Clamp01(stats.Handling)));
    _controller->Drift_Mult = Lerp(_controller->Drift_Mult, SlipperyFactor, DriftMultLerp * seconds);
    _cachedSpeed = _controller->MaxSpeed;
}

void CarStatsReader::BlendPlacing(CarStats& stats) {
    // Goes from 0 to 1 in two seconds, so a new wanted place does not make the speed jump. It
    // stands still while placing is inactive.
    _placeRatio = MoveTowards(_placeRatio, TargetPlaceRatio, PlaceRatioSpeed * Time::PhysicsStep());
    stats.Speed += _placingActivity * Lerp(_lowEndStats.Speed, _highEndStats.Speed, _placeRatio);
    stats.Handling += _placingActivity * Lerp(_lowEndStats.Handling, _highEndStats.Handling, _placeRatio);
}

}
