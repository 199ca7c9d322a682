#pragma once

#include <utility>

#include "engine/scene/object.h"
#include "model/race_time.h"

namespace Lumo {
struct ILoggerService;
}

namespace Tumble {

class CarMainScript;

struct DynamicBalanceParams {
    float PointsRatio = 1.0f;    // multiplies the planned times
    float PointsOffset = 0.0f;   // seconds added to them
    float ThresholdLate = 0.2f;  // seconds of delay that count as none
    float ThresholdRush = 0.2f;
    float BuffAmount = 1.0f;    // units a second for a second of delay
    float DeBuffAmount = 0.4f;  // the same, for a car that is early
    bool LogCorrections = false;

    // What a car gets that passes a check point after so many seconds.
    float CorrectionFor(float elapsed, float target) const;
};

// Keeps one car to its planned race: at each check point it is pushed or held back until the next one.
class DynamicBalanceUnit {
public:
    DynamicBalanceUnit(const DynamicBalanceParams& balanceParams, Lumo::ILoggerService* loggerService,
                       CarMainScript& car, std::vector<Tavren::Models::CheckPoint> checkPoints);

    // Times are of the game's clock, in seconds.
    void SetStartTime(double time);
    void UpdateCheckPoints(double time);
    void SetActive(bool active) { _enabledOuter = active; }
    bool Enabled() const { return _enabledInner && _enabledOuter; }

private:
    void Log(float target, float elapsed, float correction) const;

    const DynamicBalanceParams* _balanceParams;
    Lumo::ILoggerService* _loggerService;
    CarMainScript* _car;
    std::vector<Tavren::Models::CheckPoint> _checkPoints;
    bool _enabledInner = false;
    bool _enabledOuter = true;
    double _startTime = 0.0;
    std::size_t _nextIndex = 0;
};

class DynamicBalanceHolder final : public Engine::Behaviour {
public:
    using CheckPoints = std::vector<std::pair<CarMainScript*, std::vector<Tavren::Models::CheckPoint>>>;

    // Takes the place of what it held before. The logger may be missing.
    void Init(CheckPoints checkPoints, Lumo::ILoggerService* loggerService);
    void OnRaceStarted();
    // The cars keep their last correction.
    void Disable();

private:
    void OnPhysicsStep() override;

    VALUE(float, _pointsRatio, 1.0f);
    VALUE(float, _pointsOffset, 0.0f);
    VALUE(float, _thresholdLate, 0.2f);
    VALUE(float, _thresholdRush, 0.2f);
    VALUE(float, _buffAmount, 1.0f);
    VALUE(float, _deBuffAmount, 0.4f);
    VALUE(bool, _logCorrections, false);

    DynamicBalanceParams _params;
    std::vector<DynamicBalanceUnit> _units;
    bool _started = false;
};

}
