#pragma once

#include <deque>
#include <string>

#include "engine/core/stream.h"
#include "engine/splines/spline_behaviour.h"
#include "engine/ui/image.h"
#include "model/race.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/driving/dynamic_balance.h"
#include "race_engine/driving/pathfinders_tracker.h"
#include "race_engine/race_data.h"
#include "race_engine/tracks/road_parts.h"
#include "race_engine/tracks/track_elements.h"
#include "race_engine/tracks/track_road_builder.h"
#include "race_engine/view/camera_manager.h"
#include "race_engine/view/minimap.h"
#include "race_engine/view/ui_manager.h"
#include "race_engine/view/vfx_manager.h"

namespace Lumo {
struct IContext;
struct ILoggerService;
class IParamsService;
}
namespace Tavren::Services {
struct IAudioTrackService;
struct ICarAssetsService;
struct ICardsService;
struct ICarService;
struct IObjectPoolService;
struct IPilotService;
struct IRoadBuilderService;
struct ITrackAssetsService;
}

namespace Tumble {

class CarMainScript;

// Runs one race: builds the track and its road, puts the cars on the grid, counts down, lets them go, tells who is
// where and who has finished, and clears everything away. One stands in the race scene; a new race needs a new scene.
class Race_Manager final : public Engine::Behaviour {
public:
    Race_Manager();
    ~Race_Manager() override;

    // --- set before the start. Services may be missing where a line says so.
    bool FinalPlacingActive = false;  // cars are pushed to the scenario's places, and not to their plans
    Tavren::Models::Shared<Tavren::Models::CoreContext> UnsafeCoreContext;  // null: a race by itself
    Tavren::Models::Shared<Tavren::Models::Track> UnsafeTrack;
    Tavren::Models::Shared<Tavren::Models::RaceSubject> UnsafePlayerSubject;
    std::deque<Tavren::Models::Shared<Tavren::Models::RaceSubject>> UnsafeRivalSubjects;  // in the order of the grid
    Lumo::IContext* UnsafeContext = nullptr;                                              // or missing
    Tavren::Services::ICarAssetsService* UnsafeCarAssetsService = nullptr;
    Tavren::Services::ITrackAssetsService* UnsafeTrackAssetsService = nullptr;
    Tavren::Services::IObjectPoolService* UnsafeObjectPoolService = nullptr;  // or missing
    Tavren::Services::ICardsService* UnsafeCardsService = nullptr;            // missing: a table of its own
    Tavren::Services::IAudioTrackService* UnsafeAudioTrackService = nullptr;  // or missing
    Lumo::IParamsService* UnsafeParamsService = nullptr;
    Tavren::Services::ICarService* UnsafeCarService = nullptr;
    Tavren::Services::IRoadBuilderService* DefaultRoadBuilderService = nullptr;
    Lumo::ILoggerService* DefaultLoggerService = nullptr;

    // --- the race
    // When this returns, everything stands on its place and the countdown has begun. The task ends when the cars go,
    // or fails with what the set-up failed with.
    Engine::Task<> StartRace(RaceData raceData);
    // Also in the middle of the set-up. The scenery stays.
    void StopRace();
    bool Initialzed() const { return _isInitialized; }  // the cars may drive
    void StartPlayerNitro(bool superNitro);
    void StopPlayerNitro();
    void SetPlayerNicknameActive(bool isActive);
    void SetRivalsInfoActive(bool isActive);
    void SetRivalsNicknameActive(bool isActive);

    // One for each car, in the order in which they finish.
    Engine::Stream<Tavren::Models::CarRenderResultContext>& CarFinishedListener() { return _carFinished; }
    Engine::Stream<Engine::SpritePtr>& BuffUpdatedArrowsListener() { return _buffArrows; }  // null: none
    Engine::Stream<int>& BuffUseCountChangedListener() { return _buffUseCount; }
    Engine::Stream<float>& BuffProgressChangedListener() { return _buffProgress; }
    Engine::Stream<bool>& BuffBarActiveListener() { return _buffBarActive; }
    Engine::Stream<float>& ProgressListener() { return PlayerProgressProperty; }  // of the player's car
    Engine::Stream<Engine::Unit>& OnRaceStop() { return _onRaceStop; }

    // --- what the cars ask
    CarMainScript* GetPlayerCar() const;  // null before the start and after the stop
    const std::vector<Engine::Ref<CarMainScript>>& CarsInRace() const { return _carsInRace; }
    float GetSurfaceFactor(const Tavren::Models::Shared<Tavren::Models::CarLevel>& carLevel, float progress,
                           Tavren::Models::SurfaceType roadType) const;
    Engine::SpritePtr GetBuffArrowSpriteOrDefault(int accumulateStepNumber, float factorValue) const;
    std::string GetPlaceSuffirx(int number) const;  // "st", "nd", "rd", "th", in the player's language
    // Hands out the places behind the finish line, one to each car.
    Engine::SceneObject& GetFinishPosition();
    // What the player's car tells of its boost.
    void UpdateBuffBar(float barValue);
    void UpdateBuffCount(int buffCount);
    void SetActiveBar(bool isActive);
    void SetBuffArrows(const Engine::SpritePtr& sprite);

    const Tavren::Services::TrackElements& TrackElements() const { return *_trackElements; }
    const Tavren::Services::RoadPartsHolder& RoadPartsHolder() const { return *_roadPartsHolder; }
    Engine::SplineBehaviour& Spline() const { return *_spline; }
    Tumble::PathfindersTracker& PathfindersTracker() const { return *_pathfindersTracker; }
    UI_Manager& UIManager() const { return *_ui_Manager; }
    Tumble::CameraManager& CameraManager() const { return *_cameraManager; }
    Tumble::VFX_Manager* VFX_Manager() const { return _vfx_Manager.Get(); }  // may be missing

    Engine::Property<float> PlayerProgressProperty{0.0f};
    VALUE(bool, EndlessRace, false);  // nobody ever finishes

private:
    struct GridSlot {
        float SplinePercent = 0.0f;
        int Laps = 0;
    };
    struct Arrival {
        CarMainScript* Car;
        Tavren::Models::CarRenderResultContext Result;
    };

    void OnWake() override;
    void OnPhysicsStep() override;
    void TellFinishes();

    // The set-up, in this order.
    Engine::Task<> InitRace(RaceData raceData);
    void SetupRoad();
    Engine::Task<> SpawnCars();
    void SetupPlayer();
    void InitDynamicBalance();

    // On the spline.
    GridSlot PlaceTransformOnSpline(Engine::SceneObject& transform, float tempPercent, float xOffset, float zOffset);
    bool PlaceOnGround(Engine::SceneObject& transform, Engine::Vector3 position, Engine::Vector3 forward) const;
    void PlaceFinishLine();
    void PlaceFinishPositions();
    void PlaceFireworks();
    void CheckFinishLineSwitch();

    // Who is where.
    void InitRacePlaceStat();
    void UpdateRacePlaceStat();
    void UpdatePlacing();
    void UpdateFinalPlacing();

    OPTIONAL_FIELD(UI_Manager, _ui_Manager);  // of the screen; without a screen it makes one
    OPTIONAL_FIELD(Minimap, _minimap);
    FIELD(Tumble::CameraManager, _cameraManager);
    OPTIONAL_FIELD(Tavren::Services::TrackRoadBuilder, _roadBuilder);
    FIELD(DynamicBalanceHolder, _dynamicBalanceHolder);
    FIELD(Tumble::PathfindersTracker, _pathfindersTracker);
    OPTIONAL_FIELD(Tumble::VFX_Manager, _vfx_Manager);
    OPTIONAL_FIELD(CarSoundsController, _carSoundsController);
    TEMPLATE_FIELD(CarMainScript, _car);
    TEMPLATE_FIELD(Engine::SceneObject, _startPosition);  // one for each car, on its place of the grid
    FIELD(Engine::SceneObject, _startPositionsParent);    // until half of the race
    FIELD(Engine::SceneObject, _finishPositions_Parent);
    OPTIONAL_FIELD(Engine::SceneObject, _trailsSpawnParent);
    OPTIONAL_FIELD(Engine::SceneObject, _finishLine);    // from half of the race on
    OPTIONAL_FIELD(Engine::SceneObject, _fireworks_GO);  // when the first car is about to finish
    LIST_FIELD(Engine::SceneObject, _fireworksRaws);
    VALUE(float, _startsOffsets_X, 0.45f);  // of the first place on the grid; the others take turns with the sides
    VALUE(float, _finishOffsets_X, 0.45f);  // the same behind the finish
    VALUE(float, _finishOffsets_Z, -0.9f);  // along the road: the places lie behind each other, the first one furthest
    VALUE(float, _placingActivity, 0.0f);   // how strongly cars are pushed to their places, 0 to 1
    VALUE(float, _placingActivity_ChangeSpeed, 1.0f);  // a second
    VALUE(Engine::SpritePtr, _singleBuffSprite);
    VALUE(Engine::SpritePtr, _doubleBuffSprite);
    VALUE(Engine::SpritePtr, _tripleBuffSprite);

    RaceData _raceData;
    std::unique_ptr<Tavren::Services::TrackElements> _trackElements;
    std::unique_ptr<Tavren::Services::RoadPartsHolder> _roadPartsHolder;
    Engine::Handle<Engine::SplineBehaviour> _spline;
    float _splineLength = 0.0f;
    float _startPercent = 0.0f;
    float _finishPercent = 0.0f;  // on the spline, 0 to 1
    bool _isInitialized = false;
    bool _isStopped = false;

    std::vector<Engine::Ref<CarMainScript>> _carsInRace;  // by place on the grid
    std::vector<CarMainScript*> _carsInRaceOrdered;       // by place in the race
    int _arrivedCount = 0;                                // the first of them
    Engine::Handle<CarMainScript> _playerCar;
    std::deque<Engine::Ref<Engine::SceneObject>> _finishPositionsLeft;  // still free
    std::deque<Engine::Ref<Engine::SceneObject>> _finishPositionsRight;
    bool _switchedFinishLine = false;

    std::size_t _nextRacePlacesStat = 0;
    RacePlace_Info _racePlaceStat;

    std::vector<Arrival> _arrivalsOfStep;
    Engine::Subject<Tavren::Models::CarRenderResultContext> _carFinished;
    Engine::Subject<Engine::SpritePtr> _buffArrows;
    Engine::Subject<int> _buffUseCount;
    Engine::Subject<float> _buffProgress;
    Engine::Subject<bool> _buffBarActive;
    Engine::Subject<Engine::Unit> _onRaceStop;
};

}
