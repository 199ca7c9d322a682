#pragma once

#include "engine/ui/text.h"
#include "model/pilot.h"

namespace Tumble {

class CarController;
class CarMainScript;
class CarPathFinder;
class Race_Manager;

// Turns what decides a race - the pilot, the car's factor on this surface, the place that is wanted, the delay against
// the plan - into how fast the car may go and how well it finds its way. The same numbers as in the planned race times.
class CarStatsReader final : public Engine::Behaviour {
public:
    struct Setup {
        Tavren::Models::PilotCoreValues PilotCoreValues;
        Tavren::Models::Shared<Tavren::Models::Card> HiEnd;  // what the wanted place may add at most
        Tavren::Models::Shared<Tavren::Models::Card> LowEnd;
        Tavren::Models::Shared<Tavren::Models::CarLevel> CarLevel;
        float BaseBuffFactor = 1.0f;
    };

    CarStatsReader();
    ~CarStatsReader() override;
    void Initialize(Race_Manager& raceManager, CarMainScript& car, Setup setup);

    // A new surface with the factor that holds there; 0 for none.
    void SetRoadType(Tavren::Models::SurfaceType newRoadType, float factor);
    // The first speed-up of the race takes a second.
    void SetStartAccelerationState(Tavren::Models::SurfaceType roadType);
    // The car's own factor for a surface. Raises an argument error for one that isn't one of the four.
    float SFactor(Tavren::Models::SurfaceType type) const;
    void SetPlacingVariables(float targetPlaceRatio, float placingActivity);
    void SetDynamicBalanceAddValue(float addVal);
    void CarFinished();

    float SlipperyFactor = 1.0f;    // how much the car drifts on this surface
    float FinishSpeedMult = 1.0f;   // 1 to 0 while the car rolls to its place behind the finish
    float TargetPlaceRatio = 0.0f;  // 0 is slowed down, 1 is pushed

    bool HiCardBool() const { return _hiCard; }          // clearly faster than it would be by itself
    bool NormalCardBool() const { return _normalCard; }  // at least as fast

private:
    struct CarStats {
        float Speed = 0.0f;
        float Handling = 0.0f;
    };
    void OnPhysicsStep() override;
    void SetCarStats();
    void BlendPlacing(CarStats& stats);

    OPTIONAL_FIELD(Engine::Text, _dynamicBalanceText);  // for developers

    Engine::Handle<Race_Manager> _raceManager;
    CarMainScript* _car = nullptr;
    CarController* _controller = nullptr;
    CarPathFinder* _pathFinder = nullptr;
    Setup _setup;
    CarStats _lowEndStats;
    CarStats _highEndStats;
    CarStats _baseCarStats;
    Tavren::Models::SurfaceType _currentRoadType = Tavren::Models::SurfaceType::Plain;
    float _surfaceFactor = 1.0f;
    float _roadAccelerationMul = 1.0f;
    bool _useStartAcceleration = false;
    float _placingActivity = 0.0f;
    float _placeRatio = 0.0f;
    float _dynamicBalanceAddValue = 0.0f;
    float _cachedSpeed = 0.0f;
    float _finishSpeed = 0.0f;
    bool _carFinished = false;
    bool _hiCard = false;
    bool _normalCard = true;
};

}
