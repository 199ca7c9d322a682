/*
 * Measures how far a spline's direction swings between two calls, at a near and a far point ahead,
 * and turns the angles into flags for a turn and its side. Initialize has to come first: it stores
 * the directions that the first DetectTurns compares with and replaces.
 */
#include "race_engine/driving/car_turns_detector.h"

#include "engine/splines/spline_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarTurnsDetector)

using namespace Engine;

namespace {
constexpr int TurnOffSteps = 5;
}

void CarTurnsDetector::Initialize(const SplineBehaviour& spline, float splineLength, float startPercent) {
    _spline = &spline;
    _near.Offset = _direction_Offset / splineLength;
    _far.Offset = _predDirection_Offset / splineLength;
    for (Look* look : {&_near, &_far})
        look->Forward = GetDirection(look->Offset + startPercent);
}

void CarTurnsDetector::SetupTurnsThresholds(float turnOnThreshold, float turnOffThreshold) {
    _turnOnThreshold = turnOnThreshold;
    _turnOffThreshold = turnOffThreshold;
}

Vector3 CarTurnsDetector::GetDirection(float percent) const {
    return _spline->Evaluate(percent).Forward;
}

void CarTurnsDetector::Turn(Look& look, float currentPercent) const {
    const Vector3 forward = GetDirection(look.Offset + currentPercent);
    look.DeltaRot = SignedAngle(forward, look.Forward, Vector3::Up());
    look.Forward = forward;
}

void CarTurnsDetector::DetectTurns(float currentPercent) {
    Turn(_near, currentPercent);
    Turn(_far, currentPercent);
    // Both looks must be calm before the flags may clear, and they clear only at the sixth calm
    // call in a row, as the counter runs from 5 to -1. An angle between the two thresholds keeps
    // the turn alive but leaves its side unchanged.
    if (std::fabs(_near.DeltaRot) < _turnOffThreshold && std::fabs(_far.DeltaRot) < _turnOffThreshold) {
        if (--_turnOffCounter < 0) _turnAhead = _leftTurn = _rightTurn = false;
        return;
    }
    _turnOffCounter = TurnOffSteps;
    _turnAhead = true;
    // The near look decides the side; the far one counts only when the near one is too weak.
    for (const float deltaRot : {_near.DeltaRot, _far.DeltaRot}) {
        if (std::fabs(deltaRot) <= _turnOnThreshold) continue;
        _leftTurn = deltaRot > 0.0f;
        _rightTurn = !_leftTurn;
        return;
    }
}

}
