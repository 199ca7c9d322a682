#pragma once

#include "engine/scene/object.h"

namespace Tumble {

class CarPathFinder;

// Runs the drivers of all cars in step: each phase for everyone before the next, from the first car to the last.
class PathfindersTracker final : public Engine::Behaviour {
public:
    PathfindersTracker();
    ~PathfindersTracker() override;
    void AddPathFinder(CarPathFinder& pathFinder);
    // From now on it runs, until it is disabled.
    void Initialize() { _initialized = true; }

private:
    void OnPhysicsStep() override;

    VALUE(bool, _overtakesLogic_B, true);      // drivers see each other
    std::vector<CarPathFinder*> _pathFinders;  // by place on the spline, the furthest first
    bool _initialized = false;
};

}
