#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

struct IStoreApplyService {
    virtual ~IStoreApplyService() = default;
    // Grants everything that a bought product contains; false when the player left its advertisement early.
    virtual Engine::Task<bool> ApplyAsync(Models::Shared<Models::Product> product) = 0;
};

}
