#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Random;
}

namespace Tavren::Services {

// Which track comes next, and with which balancing.
struct ITracksService {
    virtual ~ITracksService() = default;
    // Excluding those that are only raced at one race count.
    virtual Engine::Ready<Models::List<Models::Track>> ListAsync(bool excludeIndexed) = 0;
    virtual Engine::Ready<Models::Shared<Models::Track>> CurrentTrackAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::Track>> TrackByMetaScoreAsync(int metaScore) = 0;  // null: none
    // The chain step of an event race brings its own pool.
    virtual Engine::Ready<Models::Shared<Models::TrackPool>> CurrentPoolAsync(Models::Shared<Models::Track> track,
                                                                              Models::Shared<Models::Chain> chain) = 0;
    virtual Engine::Ready<int> TrackIndexAsync(int cupsValue) = 0;
    virtual Engine::Ready<float> RequiredMetaScoreAsync(Models::Shared<Models::Track> track,
                                                        Models::Shared<Models::TrackPool> trackPool) = 0;
    // Lends the surfaces of another track. Without a generator each call may lend others.
    virtual Engine::Ready<Models::Shared<Models::Track>> ApplyDynamicSurfacesAsync(Models::Shared<Models::Track> track,
                                                                                   Engine::Random* seed) = 0;
};

}
