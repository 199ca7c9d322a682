/*
 * Compares the time at which each car reaches a check point with the planned one and gives the car
 * a correction that lasts until its next check point. The holder builds one unit per car in Init,
 * starts their clocks in OnRaceStarted and then polls them in each physics step. Init has to come
 * before OnRaceStarted, because a new unit stays disabled until it gets a start time.
 */
#include "race_engine/driving/dynamic_balance.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_stats_reader.h"
#include "race_engine/car/car_variant_script.h"

namespace Tumble {

BEHAVIOUR(DynamicBalanceHolder)

using namespace Engine;
using Tavren::Models::CheckPoint;

float DynamicBalanceParams::CorrectionFor(float elapsed, float target) const {
    // The thresholds test the full difference, but the strength grows only up to one second. With
    // the default values and a target of 10 s, 10.5 s gives +0.5, 13 s gives +1, 9.5 s gives -0.2
    // and 10.1 s gives 0.
    const float delta = Clamp(elapsed - target, -1.0f, 1.0f);
    if (elapsed < target - ThresholdRush) return delta * DeBuffAmount;
    if (elapsed > target + ThresholdLate) return delta * BuffAmount;
    return 0.0f;
}

DynamicBalanceUnit::DynamicBalanceUnit(const DynamicBalanceParams& balanceParams, Lumo::ILoggerService* loggerService,
                                       CarMainScript& car, std::vector<CheckPoint> checkPoints)
    : _balanceParams(&balanceParams), _loggerService(loggerService), _car(&car), _checkPoints(std::move(checkPoints)) {}

void DynamicBalanceUnit::SetStartTime(double time) {
    _startTime = time;
    _nextIndex = 0;
    _enabledInner = !_checkPoints.empty();
    if (!_enabledInner && _loggerService)
        _loggerService->Warning("Car " + _car->Object().Name() + ": Checkpoints is null. DynamicBalanceUnit disabled");
}

void DynamicBalanceUnit::UpdateCheckPoints(double time) {
    // Only the next check point is looked at, so they must be sorted by Percent. A car that passes
    // two in one step gets the second one in the following step.
    if (!Enabled() || _nextIndex == _checkPoints.size() || _car->CarProgress() < _checkPoints[_nextIndex].Percent)
        return;
    const float elapsed = float(time - _startTime);
    const float target = _checkPoints[_nextIndex++].Time * _balanceParams->PointsRatio + _balanceParams->PointsOffset;
    const float correction = _balanceParams->CorrectionFor(elapsed, target);
    // Set even when it is zero, since that is what ends the previous correction.
    _car->CarStats_Reader->SetDynamicBalanceAddValue(correction);
    if (_balanceParams->LogCorrections && _loggerService) Log(target, elapsed, correction);
}

void DynamicBalanceUnit::Log(float target, float elapsed, float correction) const {
    const float delta = elapsed - target;
    _loggerService->Debug(
        Format("{0} Target Time: {1:F3} | Actual Time: {2:F3} | Delta: {3:F3} | Delta Clamped: {4:F3} | ",
               _car->CarVariantScript->Object().Name(), target, elapsed, delta, Clamp(delta, -1.0f, 1.0f)) +
        (correction < 0.0f   ? Format("DeForce by {0:F3}\n", correction)
         : correction > 0.0f ? Format("Force by {0:F3}\n", correction)
                             : "Normal\n"));
}

void DynamicBalanceHolder::Init(CheckPoints checkPoints, Lumo::ILoggerService* loggerService) {
    // The units keep a pointer to this member, so they all share these values; a setting changed
    // later has no effect before the next Init.
    _params = {.PointsRatio = _pointsRatio,
               .PointsOffset = _pointsOffset,
               .ThresholdLate = _thresholdLate,
               .ThresholdRush = _thresholdRush,
               .BuffAmount = _buffAmount,
               .DeBuffAmount = _deBuffAmount,
               .LogCorrections = _logCorrections};
    _units.clear();
    for (auto& [car, points] : checkPoints)
        _units.emplace_back(_params, loggerService, *car, std::move(points));
}

void DynamicBalanceHolder::OnRaceStarted() {
    _started = true;
    for (DynamicBalanceUnit& unit : _units)
        unit.SetStartTime(Time::Game());
}

// OnRaceStarted does not switch the units on again; only the new ones from Init start out active.
void DynamicBalanceHolder::Disable() {
    for (DynamicBalanceUnit& unit : _units)
        unit.SetActive(false);
}

void DynamicBalanceHolder::OnPhysicsStep() {
    if (!_started) return;
    for (DynamicBalanceUnit& unit : _units)
        unit.UpdateCheckPoints(Time::Game());
}

}
