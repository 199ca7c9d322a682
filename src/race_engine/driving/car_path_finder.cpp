/*
 * Chooses where across the road a car should drive and hands CarController the steering angle and,
 * in narrow places, a speed to follow. A line across the road ahead is split into cells, kept as
 * bits in the rows of _detector: some rows hold what other cars cover, others what stays free and
 * which cell was picked. The phases build on each other in the order they are written, from
 * UpdatePositions to SetController. They also read the percents, cells and links of other cars, so
 * those have to be up to date for the whole field before a later phase uses them.
 */
#include "race_engine/driving/car_path_finder.h"

#include "engine/scene/world.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_transition_script.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/car_turns_detector.h"
#include "race_engine/driving/pathfinders_tracker.h"
#include "race_engine/driving/race_manager.h"
#include "race_engine/view/emojis_controller.h"

namespace Tumble {

BEHAVIOUR(CarPathFinder)

using namespace Engine;
using Grid = DetectorGrid;

namespace {
// Half widths of other cars, in cells.
constexpr float ForwardCarMinWidth = 3.0f;  // one that drives along the road
constexpr float ForwardCarMaxWidth = 5.0f;  // one that stands across it
constexpr float StraightAngle = 7.0f;       // degrees
constexpr float AcrossAngle = 30.0f;
constexpr int BackwardCarWidth = 4;

constexpr int RoadSideCellOffset = 2;         // cells at each edge that are never offered
constexpr int NarrowRoadSideCellOffset = 13;  // where the road leaves room for one car

// Behind a car that can't be passed.
constexpr float CarSpace = 1.0f;   // from one to the next
constexpr float ClosingUp = 2.0f;  // how much faster than the other one, for each unit that is left

// Where the road allows less speed, the driver looks less far.
constexpr float ShortestLook = 0.3f;
constexpr float ShortestLookSpeed = 0.7f;

constexpr float BendSpeed = 0.95f;          // below this the road bends enough to hold its inside
constexpr float BlockAfterBendTime = 0.5f;  // seconds
constexpr int NarrowRoadFreeCells = 3;

constexpr float OvertakenBy = 0.001f;  // track percents until an overtaking counts

// The shortest way round the closed track from one place to another, -0.5 to 0.5.
float WayTo(float from, float to) {
    // From 0.9 to 0.1 this gives 0.2, across the start line; a negative way means that the other
    // place lies behind.
    return Repeat(to - from + 0.5f, 1.0f) - 0.5f;
}

// Every cell that has a set neighbour.
std::uint32_t InRow(std::uint32_t cells) {
    // Cells 1, 2 and 4 give 1 and 2: the lone cell 4 drops out.
    const std::uint32_t pairs = cells & (cells << 1);
    return pairs | (pairs >> 1);
}
}

CarPathFinder::CarPathFinder() = default;
CarPathFinder::~CarPathFinder() = default;

void CarPathFinder::Initialize(CarMainScript& car, PathfindersTracker& tracker, float startPercent) {
    _car = &car;
    _controller = car.CarController;
    _turnsDetector = car.CarTurnsDetector;
    _attributes = car.TrackElements().Attributes;
    _path = car.RaceManager().Spline();
    tracker.AddPathFinder(*this);

    const float length = _path->Length();
    _current_Percent = startPercent;
    _turnsDetector->Initialize(*_path, length, startPercent);
    // Distances become shares of the track's length, since positions along it run from 0 to 1.
    _offsets = {.End = _endDetector_Offset / length,
                .Start = _startDetector_Offset / length,
                .Add = _addDetector_Offset / length,
                .Overtake = _overtakeDetector_Offset / length,
                .BackStart = _backDetector_StartOffset / length,
                .BackEnd = _backDetector_EndOffset / length,
                .LineUp = _lineUp_Offset / length};
    SetDebuggerActive(false);
}

SplineSample CarPathFinder::GetSampleByPercent(float percent) const {
    return _path->Evaluate(percent);
}

void CarPathFinder::SetFinishTarget(SceneObject& target) {
    _finishTarget = target;
}

int CarPathFinder::CellOf(float x) const {
    // _roadWidth is half the width, so x runs from -_roadWidth to _roadWidth; a car beyond an edge
    // lands in the outermost cell.
    const float share = Clamp01((x + _roadWidth) / (2.0f * _roadWidth));
    return std::min(RoundHalfEven(share * float(Grid::Width)), Grid::Last);
}

float CarPathFinder::XOf(int cell) const {
    return -_roadWidth + float(cell) * CellSize();
}

// --- the road's own advice

void CarPathFinder::OnPhysicsStep() {
    if (!_car) return;
    const float allowed = _attributes->Speed->GetSpeedMultByPercent(_current_Percent);
    _controller->Path_SpeedMult = allowed;
    if (!MayBlockExternalPath) {
        _blockExternalPath = false;
    } else if (allowed < BendSpeed) {
        // Holding the inside outlasts the bend by half a second, unless MayBlockExternalPath is
        // withdrawn, which ends it at once.
        _blockExternalPath = true;
        _blockExternalTimer = BlockAfterBendTime;
    } else if (_blockExternalPath) {
        _blockExternalTimer -= Time::PhysicsStep();
        _blockExternalPath = _blockExternalTimer > 0.0f;
    }
}

// --- the phases of a step

void CarPathFinder::UpdatePositions() {
    _position = Object().Position();
    _forward = Object().Forward();
    _current_Percent = _path->Curve().Project(_position, _current_Percent);
    _here = GetSampleByPercent(_current_Percent);
    _turnsDetector->DetectTurns(_current_Percent);
    _controller->ProjectorVector = _position - _here.Position;
    _car_X = Dot(_position - _here.Position, _here.Right());
    _car->CarTransitionScript->ToSideRatio = _car_X / _roadWidth;
    _carX_Cell = CellOf(_car_X);
    _detector[Grid::ThisCar_7] = Grid::Cell(_carX_Cell);
    // Cleared here and set again in PlaceDetector; a link left over would make this car and those
    // behind it count one that is no longer near.
    _next_PathFinder = nullptr;
}

void CarPathFinder::CalcAngleToSpline() {
    // Read by the cars behind, for which a car that stands across the road covers more cells.
    _angleToSpline = Angle(_here.Forward, _forward);
}

void CarPathFinder::PlaceDetector(CarPathFinder* ahead) {
    // At a Path_SpeedMult of 0.85 the look is 0.65 of the full one.
    const float look =
        _offsets.End *
        Lerp(ShortestLook, 1.0f, (_controller->Path_SpeedMult - ShortestLookSpeed) / (1.0f - ShortestLookSpeed));
    float target = look;
    bool isClose = false;
    if (ahead && ahead != this) {
        // Wraps over the start line: from 0.98 to 0.02 is 0.04 ahead.
        const float distance = Repeat(ahead->_current_Percent - _current_Percent, 1.0f);
        if (distance > 0.0f && distance < look) {
            _next_PathFinder = ahead;
            // The decision is made level with the car ahead, but no nearer than the overtaking
            // offset.
            target = std::max(distance, _offsets.Overtake);
            isClose = distance <= _offsets.Start && IsFasterThan(*ahead);
        }
    }
    FollowClosely(isClose);
    if (_car->IsPlayerCar) NoticeOvertaking();
    if (!_next_PathFinder) {
        _detector[Grid::Overtake_3] = 0;
        _carOvertakeX_Cell = -1;
    }
    // Has to be set before FindBestPathCell, which measures on this line.
    _detectorPlace = GetSampleByPercent(_current_Percent + target);
    _pathX_Cell = FindBestPathCell(_current_Percent + look);
    _detector[Grid::PathTarget_2] = Grid::Cell(_pathX_Cell);
}

// The best line further ahead, seen from the car, where it crosses the line that the driver decides on.
int CarPathFinder::FindBestPathCell(float percent) const {
    const SplineSample ahead = GetSampleByPercent(percent);
    const int cell = CellOf(_attributes->BestPath->GetTargetXByPercent(ahead.Percent, Steering));
    const Vector3 best = ahead.Position + ahead.Right() * (float(cell - Grid::Width / 2) * CellSize());
    const float away = Dot(_detectorPlace.Forward, best - _position);
    if (std::fabs(away) < 1e-5f) return _pathX_Cell;
    // With the best point 10 ahead and 2 to the right and the detector 5 ahead, the share is 0.5
    // and the crossing lies 1 to the right.
    const float share = Dot(_detectorPlace.Forward, _detectorPlace.Position - _position) / away;
    const Vector3 crossing = _position + (best - _position) * share;
    return CellOf(Dot(crossing - _detectorPlace.Position, _detectorPlace.Right()));
}

bool CarPathFinder::IsFasterThan(const CarPathFinder& other) const {
    return _controller->ThisSpeed() > other._controller->ThisSpeed();
}

void CarPathFinder::DetectForwardCars() {
    _detector[Grid::ForwardCar_0] = 0;
    if (!_next_PathFinder) return;
    DetectForwardCar(*_next_PathFinder);
    const float first = _next_PathFinder->_current_Percent;
    // Follows the links that other cars set in PlaceDetector, so that phase must be over for them.
    // The chain stops at this car, should it lead round the track, and at the first car that is
    // _offsets.Add or more beyond the nearest one.
    for (const CarPathFinder* other = _next_PathFinder->_next_PathFinder; other && other != this;
         other = other->_next_PathFinder) {
        if (Repeat(other->_current_Percent - first, 1.0f) >= _offsets.Add) break;
        DetectForwardCar(*other);
    }
}

void CarPathFinder::DetectForwardCar(const CarPathFinder& other) {
    if (!IsFasterThan(other)) return;
    // An angle of 18.5 degrees is half way between the two limits and gives 4 cells to each side.
    const int width = RoundHalfEven(Lerp(ForwardCarMinWidth, ForwardCarMaxWidth,
                                         (other._angleToSpline - StraightAngle) / (AcrossAngle - StraightAngle)));
    _detector[Grid::ForwardCar_0] |= Grid::Range(other._carX_Cell - width, other._carX_Cell + width);
}

void CarPathFinder::DetectBackwardCars(std::span<CarPathFinder* const> all) {
    // Both rows are filled by adding bits, so they have to start empty.
    _detector[Grid::BackwardCar_9] = 0;
    _detector[Grid::BackwardCarProcess_8] = 0;
    for (const CarPathFinder* other : all) {
        if (other == this) continue;
        const float way = WayTo(_current_Percent, other->_current_Percent);
        if (way >= _offsets.BackStart && way <= _offsets.BackEnd) DetectBackwardCar(*other);
    }
}

void CarPathFinder::DetectBackwardCar(const CarPathFinder& other) {
    const int cell = other._carX_Cell;
    if (cell == 0 || cell == Grid::Last) return;
    // Never beyond the own car.
    const std::uint32_t side = cell > _carX_Cell ? Grid::Range(_carX_Cell, Grid::Last) : Grid::Range(0, _carX_Cell);
    // With the own car in cell 10 and the other in 12, cells 10 to 16 are covered, not 8 to 16.
    _detector[Grid::BackwardCar_9] |= Grid::Range(cell - BackwardCarWidth, cell + BackwardCarWidth) & side;
}

bool CarPathFinder::IsNarrowWithin(float way) const {
    const Tavren::Services::RoadLimits& limits = _attributes->Limits;
    // Looks at steps of _offsets.End and then at the end itself, which the loop leaves out: for a
    // way of 2.5 steps at 0, 1, 2 and 2.5.
    for (float ahead = 0.0f; ahead < way; ahead += _offsets.End)
        if (limits.IsNarrowAt(_current_Percent + ahead)) return true;
    return limits.IsNarrowAt(_current_Percent + way);
}

// Where the road is narrow, or soon will be, only its middle.
std::uint32_t CarPathFinder::DrivableCells() const {
    const int edge = IsNarrowWithin(_offsets.End) ? NarrowRoadSideCellOffset : RoadSideCellOffset;
    return Grid::Range(edge, Grid::Last - edge);
}

void CarPathFinder::ProcessForwardCars() {
    // Lone cells are dropped before the road's edges are cut off, so a cell at the edge may count
    // a neighbour beyond it.
    _detector[Grid::ForwardCarProcess_1] = InRow(~_detector[Grid::ForwardCar_0]) & DrivableCells();
    if (_blockExternalPath) DoBlockExternalPath();
}

// Takes the inside of the bend when there is room, else the outside.
void CarPathFinder::DoBlockExternalPath() {
    if (!_turnsDetector->LeftTurn() && !_turnsDetector->RightTurn()) return;
    const std::uint32_t covered = _detector[Grid::ForwardCar_0];
    // Reaches from the inner edge to the first covered cell on that side, or to the best line when
    // no car is in the way.
    std::uint32_t inside = 0;
    if (_turnsDetector->LeftTurn())
        inside = Grid::Range(0, covered ? std::countr_zero(covered) : _pathX_Cell);
    else
        inside = Grid::Range(covered ? Grid::Last - std::countl_zero(covered) : _pathX_Cell, Grid::Last);
    std::uint32_t& free = _detector[Grid::ForwardCarProcess_1];
    std::uint32_t room = free & inside;
    // Each pass keeps the cells whose lower neighbour is set too, so after two passes something is
    // left where three free cells lie in a row. This is just a test; the free cells of the whole
    // inside stay on offer.
    if (_controller->TrackLimit_B)
        for (int cell = 1; cell < NarrowRoadFreeCells; ++cell)
            room &= room << 1;
    free &= room ? inside : ~inside;
}

// A car behind blocks its own place and all that lies beyond it. Where they line up, it falls back instead.
void CarPathFinder::ProcessBackwardCars() {
    _linesUp = IsNarrowWithin(_offsets.LineUp);
    if (_linesUp) return;
    const std::uint32_t own = Grid::Cell(_carX_Cell);
    const std::uint32_t covered = _detector[Grid::BackwardCar_9] &= ~own;
    // With the own car in cell 10 and one behind in cell 7, cells 3 to 9 are covered on the left,
    // and 0 to 9 get blocked.
    const std::uint32_t left = covered & (own - 1);
    const std::uint32_t right = covered & ~(own | (own - 1));
    std::uint32_t& blocked = _detector[Grid::BackwardCarProcess_8];
    if (left) blocked |= Grid::Range(0, Grid::Last - std::countl_zero(left));
    if (right) blocked |= Grid::Range(std::countr_zero(right), Grid::Last);
}

void CarPathFinder::FindOvertake_X() {
    const std::uint32_t open = _detector[Grid::ForwardCarProcess_1];
    const std::uint32_t free = open & ~_detector[Grid::BackwardCarProcess_8];
    int side = _carX_Cell;
    // Close behind another car, the search starts one cell to the decided side once the own cell
    // is closed ahead. The bounds keep that start on the grid.
    if (_overtakeSideSaved_B && !(open & Grid::Cell(_carX_Cell)) && _carX_Cell > 0 && _carX_Cell < Grid::Last)
        side += _overtakeSideSign;
    _detector[Grid::OvertakeSide_4] = Grid::Cell(side);

    int cell = Grid::Nearest(free, _overtakeSideSaved_B ? side : _pathX_Cell);
    // Reset each time, or the limit from a narrow place would go on holding the car back.
    _controller->FollowedSpeed = std::nullopt;
    if (_linesUp) KeepBehind();
    if (cell < 0) {
        cell = Grid::Nearest(DrivableCells(), _pathX_Cell);
    } else {
        // Walks over the row without the cars behind, as CorrectOvertake_X_ToAvoidBackCars deals
        // with those later.
        if (_overtakeSideSaved_B) cell = WalkToPath(cell, open);
        if (cell != _pathX_Cell) cell = KeepDistance(cell, free);
    }
    _carOvertakeX_Cell = cell;
    _detector[Grid::Overtake_3] = Grid::Cell(cell);
    // Moves by one cell a call, so a change from 5 to 9 takes four calls and the car doesn't
    // swerve.
    _carOvertakeLerpedX_Cell += std::clamp(cell - _carOvertakeLerpedX_Cell, -1, 1);
    _detector[Grid::OvertakeLerped_5] = Grid::Cell(_carOvertakeLerpedX_Cell);
}

// Nobody is pushed through a narrow place, and whoever comes to it beside another one lets that one go first.
void CarPathFinder::KeepBehind() {
    if (!_next_PathFinder) return;
    const float distance = Repeat(_next_PathFinder->_current_Percent - _current_Percent, 1.0f) * _path->Length();
    // With the next car at speed 8, a distance of 3 allows 12, a distance of 1 allows 8 and 0.5
    // allows 7.
    _controller->FollowedSpeed =
        std::max(_next_PathFinder->_controller->ThisSpeed() + (distance - CarSpace) * ClosingUp, 0.0f);
}

// As far towards the best line as the road is open.
int CarPathFinder::WalkToPath(int cell, std::uint32_t open) const {
    if (cell == _pathX_Cell) return cell;
    const int way = _pathX_Cell >= cell ? 1 : -1;
    while (true) {
        const int next = cell + way;
        // Stops one cell short of the best line: from 12 towards 20 on open road it ends at 19.
        if (next <= RoadSideCellOffset || next >= Grid::Last - 1 || next == _pathX_Cell || !(open & Grid::Cell(next)))
            return cell;
        cell = next;
    }
}

// A cell further from the cars ahead, where there is one.
int CarPathFinder::KeepDistance(int cell, std::uint32_t free) const {
    for (int distance = 1; distance <= 3; ++distance) {
        if (_detector.IsSet(Grid::ForwardCar_0, std::max(cell - distance, 0))) break;
        if (_detector.IsSet(Grid::ForwardCar_0, std::min(cell + 1, Grid::Last)))
            return free & Grid::Cell(cell - 1) ? cell - 1 : cell;
    }
    return free & Grid::Cell(cell + 1) ? cell + 1 : cell;
}

void CarPathFinder::CorrectOvertake_X_ToAvoidBackCars() {
    // Starts from the eased cell but isn't eased itself, so the car gives way at once. With all
    // cells blocked the eased one stays.
    const int cell = Grid::Nearest(~_detector[Grid::BackwardCarProcess_8], _carOvertakeLerpedX_Cell);
    _carCorrectedOvertakeX_Cell = cell < 0 ? _carOvertakeLerpedX_Cell : cell;
    _detector[Grid::BackCarCorrectedOvertake_6] = Grid::Cell(_carCorrectedOvertakeX_Cell);
}

void CarPathFinder::SetController() {
    const Vector3 target = _finishTarget
                               ? _finishTarget->Position()
                               : _detectorPlace.Position + _detectorPlace.Right() * XOf(_carCorrectedOvertakeX_Cell);
    const Vector3 way = target - _position;
    // Height is left out, so slopes don't count as steering. CarController::Steer clamps this
    // value and overwrites it, so it has to be set again for each step.
    _controller->SteeringInput = SignedAngle({_forward.X, 0.0f, _forward.Z}, {way.X, 0.0f, way.Z}, Vector3::Up());
    if (_isDebuggerActive) ShowDebug(target);
}

// --- following a slower car

void CarPathFinder::FollowClosely(bool isClose) {
    // Acts on changes alone; the same answer again leaves the running DecideSide and its cooldown
    // as they are.
    if (std::exchange(_overtakeSideSaved_B, isClose) == isClose) return;
    _overtakeSideTimer.Stop();
    if (isClose)
        _overtakeSideTimer = StartRoutine(DecideSide());
    else
        _overtakeSideSign = 0;
}

// A decision holds for a while, so that the car doesn't dither behind the other one.
Routine CarPathFinder::DecideSide() {
    // This is started in PlaceDetector, before FindOvertake_X has picked a cell to compare with;
    // the wait leaves room for that.
    co_await EndOfFrame();
    while (true) {
        _overtakeSideSign = _carOvertakeX_Cell >= _carX_Cell ? 1 : -1;
        co_await GameSeconds(_overtakeBlockSignUpdateCooldown);
    }
}

// --- what the player's pilot thinks of it

void CarPathFinder::NoticeOvertaking() {
    CarPathFinder* before = _previous_NextPathFinder.Get();
    if (before && WayTo(_current_Percent, before->_current_Percent) < 0.0f)
        StartRoutine(DoubleCheckAngryEmoji(*before));
    if (before != _next_PathFinder) _previous_NextPathFinder = _next_PathFinder;
}

Routine CarPathFinder::DoubleCheckAngryEmoji(Ref<CarPathFinder> passed) {
    // Waits for a clear lead, 0.001 of the track, so that a brief exchange of places doesn't
    // count. If the other car is gone, the wait ends and the check below skips the emotion.
    co_await Until(
        [this, passed] { return !passed || passed->_car->CarTrackPercent() < _car->CarTrackPercent() - OvertakenBy; });
    if (Emojis_Controller* emojis = Emojis_Controller::EmojisController(); emojis && passed)
        emojis->SetOvertakeEmotion(*_car->CarVisuals_Script->CarContainer_Tr,
                                   *passed->_car->CarVisuals_Script->CarContainer_Tr,
                                   _car->CarVisuals_Script->BuffBarOn());
}

// --- for developers

void CarPathFinder::SetDebuggerActive(bool isActive) {
    _isDebuggerActive = isActive && _showDebugs;
    for (const Field<SceneObject>* marker : {&_targetPointDebug_Tr, &_targetBestPathPointDebug_Tr})
        if (*marker) (*marker)->SetActive(_isDebuggerActive);
}

// Until there is a finish target, the distance between the two markers shows how far traffic moves
// the car off the best line.
void CarPathFinder::ShowDebug(Vector3 target) {
    if (_targetPointDebug_Tr) _targetPointDebug_Tr->SetPosition(target);
    if (_targetBestPathPointDebug_Tr)
        _targetBestPathPointDebug_Tr->SetPosition(_detectorPlace.Position + _detectorPlace.Right() * XOf(_pathX_Cell));
}

}
