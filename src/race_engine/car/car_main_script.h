#pragma once

#include "engine/core/stream.h"
#include "engine/scene/object.h"
#include "model/race.h"
#include "race_engine/car/car_sound.h"

namespace Tavren::Services {
struct TrackElements;
}

namespace Tumble {

class CarController;
class CarPathFinder;
class CarPropsCollider;
class CarShadowController;
class CarSoundsController;
class CarStatsReader;
class CarTransitionScript;
class CarTurnsDetector;
class CarVariantScript;
class CarVisuals_Script;
class CarWheelEffectsController;
class PilotController;
class Race_Manager;
class UniqueVehicleBehaviour;
struct CarObjectResources;

// One car of a race, the player's like each rival's: where it is on the track, on which surface, whether its boost
// runs, and when it has arrived. Places along the track ("track percent") are shares of the spline plus its laps.
class CarMainScript final : public Engine::Behaviour {
public:
    static constexpr float NotBuffedSpeed = 1.0f;

    struct Setup {
        const Tavren::Services::TrackElements* TrackElements = nullptr;
        Tavren::Models::Shared<Tavren::Models::RaceSubject> RaceSubject;  // null: a car without a plan
        Tavren::Models::Shared<CarObjectResources> CarResources;
        Tavren::Models::Shared<Tavren::Models::Card> HiEnd;
        Tavren::Models::Shared<Tavren::Models::Card> LowEnd;
        Tavren::Models::Shared<Tavren::Models::CarLevel> CarLevel;
        float BaseBuffFactor = 1.0f;
        float StartPercent = 0.0f;   // of the race, as a track percent
        float CarPercent = 0.0f;     // of the grid slot, on the spline
        int CarLaps = 0;             // of the grid slot
        float FinishPercent = 1.0f;  // of the race, as a track percent
        Engine::SceneObject* TrailsSpawnParent = nullptr;
        int CarIndex = 0;  // in the order of the grid
    };

    CarMainScript();
    ~CarMainScript() override;

    // In this order; the second and third for the player's car only.
    void Initialize(Race_Manager& raceManager, Setup setup);
    void SetupFacePreviewCamera();
    void SetSoundController(CarSoundsController& controller);
    void SetupRoad();
    void StartRace();

    // --- the race
    // Once, when the car crosses the finish line.
    Engine::Stream<Tavren::Models::CarRenderResultContext>& CarFinishedListener() { return _onCarFinishedSubject; }
    // The surface under the car, at once and whenever it changes.
    Engine::Stream<Tavren::Models::SurfaceType>& RoadTypeChangedListener() { return _roadTypeProperty; }
    Tavren::Models::SurfaceType ThisRoadType() const { return _roadTypeProperty.Value(); }
    Tavren::Models::SurfaceType CarType() const { return _carType; }  // its home surface
    float CarProgress() const { return _carProgress; }                // 0 at the start, 1 at the finish, and on
    float CarTrackPercent() const { return _carTrackPercent; }
    float RaceTime() const { return _raceTime; }  // seconds
    bool CarFinished() const { return _carFinished; }
    bool IsBuffActive() const { return _buffActivated; }
    const std::vector<Tavren::Models::CheckPoint>& CheckPoints() const;  // the planned race; empty without a plan
    const Tavren::Models::Shared<Tavren::Models::RaceSubject>& RaceSubject() const { return _setup.RaceSubject; }
    const Tavren::Models::Shared<Tavren::Models::CarLevel>& CarLevel() const { return _setup.CarLevel; }
    const Tavren::Services::TrackElements& TrackElements() const { return *_setup.TrackElements; }
    Race_Manager& RaceManager() const;
    const Tumble::CarSound& CarSound() const;

    bool IsPlayerCar = false;
    int CarPlace = 0;  // from 0

    // --- its parts; there from Initialize on
    Tumble::CarStatsReader* CarStats_Reader = nullptr;
    Tumble::CarPathFinder* CarPathFinder = nullptr;
    Tumble::CarController* CarController = nullptr;
    Tumble::CarTurnsDetector* CarTurnsDetector = nullptr;
    Tumble::CarVisuals_Script* CarVisuals_Script = nullptr;
    Tumble::CarPropsCollider* PropsColliderScript = nullptr;  // may be missing
    Tumble::PilotController* PilotController = nullptr;       // may be missing

    // --- and of its model; there from Initialize on
    Engine::Ref<Tumble::CarVariantScript> CarVariantScript;
    Engine::Ref<Tumble::CarWheelEffectsController> CarWheelEffectsController;
    Engine::Ref<Tumble::CarTransitionScript> CarTransitionScript;
    Engine::Ref<Tumble::CarShadowController> CarShadowController;        // may be missing
    Engine::Ref<Tumble::UniqueVehicleBehaviour> UniqueVehicleBehaviour;  // only of unique vehicles
    Engine::Handle<Tumble::CarSoundsController> CarSoundsController;     // only of the player's car

private:
    void OnWake() override { SetEnabled(false); }  // until the race starts
    void OnPhysicsStep() override;
    void SetCarVariant(Tumble::CarVariantScript& variant);
    void UpdateProgress();
    void Finish(float time);
    Engine::Routine FinishDrive();

    // The road parts under the car, and whether the road is narrow there.
    void SetRoadType(Tavren::Models::SurfaceType newRoadType, bool force);
    void AwaitRoadPart(std::size_t index);
    void UpdateRoadLimit();

    // The boost.
    bool CanBuff() const;
    void DecideBuff();
    float SetThisRoadBuff();
    void SetBuffActivated(bool isActivated);
    // An accumulator's step, from 1; the others have none.
    void SetArrows(bool isActive);
    void SetArrows(bool isActive, float progress, int stepNumber);
    Engine::Routine RunBuff();
    Engine::Routine ChargeBuff();

    OPTIONAL_FIELD(Engine::SceneObject, _playerFacePreviewCamera);

    Engine::Handle<Race_Manager> _raceManager;
    Setup _setup;
    Tavren::Models::SurfaceType _carType = Tavren::Models::SurfaceType::Plain;
    UseDefaultCarSound _carSound;

    float _carSplinePercent = 0.0f;
    int _lapsCount = 0;
    float _carTrackPercent = 0.0f;
    float _carProgress = 0.0f;
    float _raceTime = 0.0f;
    bool _countDownCompleted = false;
    bool _carFinished = false;
    Engine::Handle<Engine::SceneObject> _finishTarget;

    bool _enableRoadTypes = false;
    std::vector<Tavren::Models::SurfaceType> _roadParts;  // the road round the spline
    std::vector<float> _roadStarts;
    std::size_t _roadTypeIndex = 0;  // of the next part
    int _roadTypeLaps = 0;
    float _nextRoadTypePercent = 0.0f;

    int _buffUsesLeft = 0;
    bool _buffActivated = false;
    bool _buffSegmentEnd = false;  // the surface of the running boost or charge is over
    float _loadedAmount = 0.0f;    // a charger's charge, as a share of the race
    bool _isLoaded = false;

    Engine::Subject<Tavren::Models::CarRenderResultContext> _onCarFinishedSubject;
    Engine::Property<Tavren::Models::SurfaceType> _roadTypeProperty{Tavren::Models::SurfaceType::Plain};
};

}
