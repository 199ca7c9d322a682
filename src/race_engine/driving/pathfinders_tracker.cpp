/*
 * Runs one physics step of all drivers, phase by phase, so that a phase finds the results of the
 * one before it complete for everyone. Positions come first because the sort depends on them, and
 * the sorted order tells each driver who is ahead.
 */
#include "race_engine/driving/pathfinders_tracker.h"

#include "race_engine/driving/car_path_finder.h"

namespace Tumble {

BEHAVIOUR(PathfindersTracker)

PathfindersTracker::PathfindersTracker() = default;
PathfindersTracker::~PathfindersTracker() = default;

void PathfindersTracker::AddPathFinder(CarPathFinder& pathFinder) {
    _pathFinders.push_back(&pathFinder);
}

void PathfindersTracker::OnPhysicsStep() {
    if (!_initialized || _pathFinders.empty()) return;
    const auto each = [this](auto phase) {
        for (CarPathFinder* driver : _pathFinders)
            (driver->*phase)();
    };
    each(&CarPathFinder::UpdatePositions);
    // Being stable, the sort keeps cars at equal places in their former order instead of swapping
    // them.
    std::ranges::stable_sort(_pathFinders, std::ranges::greater(), &CarPathFinder::Current_Percent);
    if (_overtakesLogic_B) {
        // The spline is closed: ahead of the first one is the last one.
        CarPathFinder* ahead = _pathFinders.back();
        // Cars at 0.9, 0.5 and 0.1 get 0.1, 0.9 and 0.5 as the one ahead. A lone car gets itself.
        for (CarPathFinder* driver : _pathFinders) {
            driver->CalcAngleToSpline();
            driver->PlaceDetector(ahead);
            ahead = driver;
        }
        each(&CarPathFinder::DetectForwardCars);
        for (CarPathFinder* driver : _pathFinders)
            driver->DetectBackwardCars(_pathFinders);
    } else {
        for (CarPathFinder* driver : _pathFinders)
            driver->PlaceDetector(nullptr);
        each(&CarPathFinder::DetectForwardCars);
    }
    each(&CarPathFinder::ProcessForwardCars);
    each(&CarPathFinder::ProcessBackwardCars);
    each(&CarPathFinder::FindOvertake_X);
    each(&CarPathFinder::CorrectOvertake_X_ToAvoidBackCars);
    each(&CarPathFinder::SetController);
}

}
