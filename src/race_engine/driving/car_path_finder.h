#pragma once

#include <span>

#include "engine/splines/spline_behaviour.h"
#include "race_engine/driving/detector_grid.h"

namespace Tavren::Services {
class RoadAttributes;
}

namespace Tumble {

class CarController;
class CarMainScript;
class CarTransitionScript;
class CarTurnsDetector;
class CarVisuals_Script;
class PathfindersTracker;

// Drives one car, the player's too: looks ahead along the road, chooses the best line or a way past slower cars, keeps
// clear of cars behind, and steers. The tracker calls it, phase by phase, for all cars together.
//
// Places along the track are shares of its spline; offsets in the template are world units.
class CarPathFinder final : public Engine::Behaviour {
public:
    CarPathFinder();
    ~CarPathFinder() override;
    void Initialize(CarMainScript& car, PathfindersTracker& tracker, float startPercent);

    // --- the phases of a step, in this order; each is done for all cars before the next one begins
    void UpdatePositions();
    void CalcAngleToSpline();
    void PlaceDetector(CarPathFinder* ahead);
    void DetectForwardCars();
    void DetectBackwardCars(std::span<CarPathFinder* const> all);
    void ProcessForwardCars();
    void ProcessBackwardCars();
    void FindOvertake_X();
    void CorrectOvertake_X_ToAvoidBackCars();
    void SetController();

    // --- what others read
    float Current_Percent() const { return _current_Percent; }  // of the spline, 0 to 1
    float CarRoadXOffset() const { return _car_X; }             // from the middle of the road, right is positive
    float RoadWidth() const { return 2.0f * _roadWidth; }
    float AngleToSpline() const { return _angleToSpline; }  // degrees, 0 to 180
    bool BlockExternalPath() const { return _blockExternalPath; }
    Engine::SplineSample GetSampleByPercent(float percent) const;

    // Goes there from now on, whatever the road says.
    void SetFinishTarget(Engine::SceneObject& target);
    // The debug markers, where the template has them.
    void SetDebuggerActive(bool isActive);

    float Steering = 1.0f;              // how well it keeps to the best line, 0 to 1
    bool MayBlockExternalPath = false;  // may hold the inside of bends

private:
    int CellOf(float x) const;
    float XOf(int cell) const;
    float CellSize() const { return 2.0f * _roadWidth / float(DetectorGrid::Last); }
    bool IsFasterThan(const CarPathFinder& other) const;
    int FindBestPathCell(float percent) const;
    void DetectForwardCar(const CarPathFinder& other);
    void DetectBackwardCar(const CarPathFinder& other);
    bool IsNarrowWithin(float way) const;
    std::uint32_t DrivableCells() const;
    void KeepBehind();
    void DoBlockExternalPath();
    int WalkToPath(int cell, std::uint32_t open) const;
    int KeepDistance(int cell, std::uint32_t free) const;
    void FollowClosely(bool isClose);
    void NoticeOvertaking();
    void ShowDebug(Engine::Vector3 target);
    Engine::Routine DecideSide();
    Engine::Routine DoubleCheckAngryEmoji(Engine::Ref<CarPathFinder> passed);
    void OnPhysicsStep() override;

    VALUE(float, _roadWidth, 1.3f);                  // half of the road
    VALUE(float, _endDetector_Offset, 3.5f);         // how far it looks ahead
    VALUE(float, _startDetector_Offset, 1.2f);       // from here on it follows closely
    VALUE(float, _addDetector_Offset, 2.0f);         // behind the first car ahead, others still count
    VALUE(float, _overtakeDetector_Offset, 1.5f);    // the nearest place that it steers at behind a car
    VALUE(float, _backDetector_StartOffset, -1.2f);  // where cars behind count
    VALUE(float, _backDetector_EndOffset, 0.1f);
    VALUE(float, _lineUp_Offset, 12.0f);  // so long before a narrow place drivers go one behind the other
    VALUE(float, _overtakeBlockSignUpdateCooldown, 2.0f);  // seconds between two decisions for a side
    // For developers, of the player's car: where it steers, and where the best line is.
    VALUE(bool, _showDebugs, false);
    OPTIONAL_FIELD(Engine::SceneObject, _targetPointDebug_Tr);
    OPTIONAL_FIELD(Engine::SceneObject, _targetBestPathPointDebug_Tr);

    // The offsets as shares of the spline.
    struct Offsets {
        float End, Start, Add, Overtake, BackStart, BackEnd, LineUp;
    };
    Offsets _offsets{};

    CarMainScript* _car = nullptr;
    CarController* _controller = nullptr;
    CarTurnsDetector* _turnsDetector = nullptr;
    Engine::Handle<Engine::SplineBehaviour> _path;
    Engine::Handle<Tavren::Services::RoadAttributes> _attributes;

    float _current_Percent = 0.0f;
    float _car_X = 0.0f;
    float _angleToSpline = 0.0f;
    Engine::Vector3 _position;
    Engine::Vector3 _forward;
    Engine::SplineSample _here;
    Engine::SplineSample _detectorPlace;  // the road's cells lie across it

    CarPathFinder* _next_PathFinder = nullptr;  // the car ahead, as far as it looks in this step
    Engine::Handle<CarPathFinder> _previous_NextPathFinder;
    bool _overtakeSideSaved_B = false;  // follows a slower car closely
    int _overtakeSideSign = 0;          // the side it goes to meanwhile: 1 right, -1 left
    Engine::RoutineHandle _overtakeSideTimer;

    bool _linesUp = false;  // there is a narrow place, or soon will be

    DetectorGrid _detector;
    int _carX_Cell = DetectorGrid::Width / 2;
    int _pathX_Cell = DetectorGrid::Width / 2;
    int _carOvertakeX_Cell = -1;  // -1: none
    int _carOvertakeLerpedX_Cell = DetectorGrid::Width / 2;
    int _carCorrectedOvertakeX_Cell = DetectorGrid::Width / 2;

    bool _blockExternalPath = false;
    float _blockExternalTimer = 0.0f;  // seconds
    Engine::Handle<Engine::SceneObject> _finishTarget;
    bool _isDebuggerActive = false;
};

}
