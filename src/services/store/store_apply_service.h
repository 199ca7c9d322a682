#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

struct IStoreApplyService {
    virtual ~IStoreApplyService() = default;
    // Grants everything that a bought product contains.
    virtual Engine::Task<> ApplyAsync(Models::Shared<Models::Product> product) = 0;
};

}
