#pragma once

#include "engine/core/math.h"
#include "engine/core/task.h"
#include "model/collectable.h"

namespace Tavren::Services {

// Shows changes of the player's currencies on the currency bar. Changes no record, and does nothing in a scene without
// a bar.
struct ICollectablesService {
    virtual ~ICollectablesService() = default;
    virtual Engine::Task<> RefreshAsync() = 0;
    virtual Engine::Task<> AppendAsync(Models::CompositeCollectable gain) = 0;
    virtual Engine::Task<> SubtractAsync(Models::CompositeCollectable cost) = 0;
    // What is spent flies to a point of the screen, one type after the other.
    virtual Engine::Task<> SubtractAsync(Models::CompositeCollectable cost, Engine::Vector3 target) = 0;
};

}
