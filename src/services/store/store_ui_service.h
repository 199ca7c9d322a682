/*
 * Declares how to open two screens, a car's research by its id and a car reward by its result.
 */
#pragma once

#include <string>

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// Both finish when the screen is open.
struct IStoreUiService {
    virtual ~IStoreUiService() = default;
    virtual Engine::Task<> OpenCarResearchAsync(std::string carId) = 0;
    virtual Engine::Task<> OpenCarRewardAsync(Models::Shared<Models::CarRewardResult> reward) = 0;
};

}
