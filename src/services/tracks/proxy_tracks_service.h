/*
 * Wraps a tracks service and replaces one of its answers: CurrentPoolAsync returns the pool given
 * at construction. All other calls are forwarded with their arguments. A caller that asks for the
 * pool and then passes it to RequiredMetaScoreAsync gets a score worked out by the wrapped service
 * from the fixed pool.
 */
#pragma once

#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

// Another service's answers, but for the balancing: every race has the same.
class ProxyTracksService final : public ITracksService {
public:
    // The wrapped service is only referenced and must outlive this object, while the pool is
    // shared.
    ProxyTracksService(ITracksService& proxyService, Models::Shared<Models::TrackPool> proxyPool)
        : _proxyService(proxyService), _proxyPool(std::move(proxyPool)) {}

    Engine::Ready<Models::List<Models::Track>> ListAsync(bool excludeIndexed) override {
        return _proxyService.ListAsync(excludeIndexed);
    }
    Engine::Ready<Models::Shared<Models::Track>> CurrentTrackAsync() override {
        return _proxyService.CurrentTrackAsync();
    }
    Engine::Ready<Models::Shared<Models::Track>> TrackByMetaScoreAsync(int metaScore) override {
        return _proxyService.TrackByMetaScoreAsync(metaScore);
    }
    // Ignores both arguments, so even the chain of an event race doesn't bring its own pool here.
    Engine::Ready<Models::Shared<Models::TrackPool>> CurrentPoolAsync(Models::Shared<Models::Track>,
                                                                      Models::Shared<Models::Chain>) override {
        return _proxyPool;
    }
    Engine::Ready<int> TrackIndexAsync(int cupsValue) override { return _proxyService.TrackIndexAsync(cupsValue); }
    Engine::Ready<float> RequiredMetaScoreAsync(Models::Shared<Models::Track> track,
                                                Models::Shared<Models::TrackPool> trackPool) override {
        return _proxyService.RequiredMetaScoreAsync(std::move(track), std::move(trackPool));
    }
    Engine::Ready<Models::Shared<Models::Track>> ApplyDynamicSurfacesAsync(Models::Shared<Models::Track> track,
                                                                           Engine::Random* seed) override {
        return _proxyService.ApplyDynamicSurfacesAsync(std::move(track), seed);
    }

private:
    ITracksService& _proxyService;
    Models::Shared<Models::TrackPool> _proxyPool;
};

}
