#pragma once

#include <string>

#include "engine/core/task.h"

namespace Engine {
class Template;
}

namespace Tavren::Services {

struct TrackObjectResources {
    const Engine::Template* Spline = nullptr;
    const Engine::Template* Attributes = nullptr;
    const Engine::Template* Visual = nullptr;
};

struct ITrackAssetsService {
    virtual ~ITrackAssetsService() = default;
    // Raises an argument error for a track that has none.
    virtual Engine::Ready<TrackObjectResources> LoadResourcesAsync(std::string trackId) = 0;
};

}
