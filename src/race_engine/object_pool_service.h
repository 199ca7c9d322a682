#pragma once

#include "engine/core/task.h"

namespace Tumble {
class TrailsPool;
class RunnerCollectablesPool;
}

namespace Tavren::Services {

// Pools that live across scenes.
struct IObjectPoolService {
    virtual ~IObjectPoolService() = default;
    virtual Engine::Task<Tumble::TrailsPool*> TrailsPoolAsync() = 0;
    virtual Engine::Task<Tumble::RunnerCollectablesPool*> RunnerCollectablesPoolAsync() = 0;
};

}
