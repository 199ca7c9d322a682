#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

struct IVirtualAdsService {
    virtual ~IVirtualAdsService() = default;
    // Drops the watched advertisements that are too old to count, and gives the player record without them.
    virtual Engine::Ready<Models::Shared<Models::Properties>> RefreshAdsIndicesAsync() = 0;
};

}
