#pragma once

#include <memory>
#include <vector>

#include "engine/scene/routine.h"

namespace Engine {

class Behaviour;

// All running routines of the world, in the order in which they were started.
class RoutineList {
public:
    // Runs it up to its first wait.
    RoutineHandle Start(Behaviour& owner, Routine routine);
    void Run(RoutineWait::Kind phase);

private:
    std::vector<std::shared_ptr<Detail::RoutineState>> _running;
};

}
