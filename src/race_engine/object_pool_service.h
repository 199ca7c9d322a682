/*
 * Hands out two pools through asynchronous calls; their types are only declared here, so users
 * must include the definitions themselves.
 */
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
    virtual Engine::Ready<Tumble::TrailsPool*> TrailsPoolAsync() = 0;
    virtual Engine::Ready<Tumble::RunnerCollectablesPool*> RunnerCollectablesPoolAsync() = 0;
};

}
