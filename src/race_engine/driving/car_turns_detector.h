#pragma once

#include "engine/scene/object.h"

namespace Engine {
class SplineBehaviour;
}

namespace Tumble {

// Looks a short way ahead along a spline and tells whether it turns, and how fast, at the speed at which its owner
// drives: turns are degrees in one physics step.
class CarTurnsDetector final : public Engine::Behaviour {
public:
    void Initialize(const Engine::SplineBehaviour& spline, float splineLength, float startPercent);
    void SetupTurnsThresholds(float turnOnThreshold, float turnOffThreshold);
    // Once in a physics step.
    void DetectTurns(float currentPercent);

    float DeltaRot() const { return _near.DeltaRot; }     // degrees in this step; positive turns left
    float PredDeltaRot() const { return _far.DeltaRot; }  // the same, further ahead
    bool TurnAhead() const { return _turnAhead; }
    bool LeftTurn() const { return _leftTurn; }
    bool RightTurn() const { return _rightTurn; }

private:
    struct Look {
        float Offset = 0.0f;  // percent of the spline
        Engine::Vector3 Forward;
        float DeltaRot = 0.0f;
    };
    Engine::Vector3 GetDirection(float percent) const;
    void Turn(Look& look, float currentPercent) const;

    VALUE(float, _direction_Offset, 2.0f);      // world units ahead
    VALUE(float, _predDirection_Offset, 4.0f);  // world units ahead
    const Engine::SplineBehaviour* _spline = nullptr;
    Look _near;
    Look _far;
    float _turnOnThreshold = 0.8f;
    float _turnOffThreshold = 0.7f;
    int _turnOffCounter = 0;  // steps until the flags clear
    bool _turnAhead = false;
    bool _leftTurn = false;
    bool _rightTurn = false;
};

}
