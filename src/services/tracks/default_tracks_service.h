#pragma once

#include "framework/bootstrap_service.h"
#include "services/tracks/tracks_service.h"

namespace Lumo {
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IProgressService;

class DefaultTracksService final : public ITracksService, public Lumo::IBootstrapService {
public:
    DefaultTracksService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                         IProgressService& progressService);

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(Lumo::InitializeLevelType::User); }

    Engine::Ready<Models::List<Models::Track>> ListAsync(bool excludeIndexed) override;
    Engine::Ready<Models::Shared<Models::Track>> CurrentTrackAsync() override;
    Engine::Ready<Models::Shared<Models::Track>> TrackByMetaScoreAsync(int metaScore) override;
    Engine::Ready<Models::Shared<Models::TrackPool>> CurrentPoolAsync(Models::Shared<Models::Track> track,
                                                                      Models::Shared<Models::Chain> chain) override;
    Engine::Ready<int> TrackIndexAsync(int cupsValue) override;
    Engine::Ready<float> RequiredMetaScoreAsync(Models::Shared<Models::Track> track,
                                                Models::Shared<Models::TrackPool> trackPool) override;
    Engine::Ready<Models::Shared<Models::Track>> ApplyDynamicSurfacesAsync(Models::Shared<Models::Track> track,
                                                                           Engine::Random* seed) override;

private:
    // The ranks that may unlock a track, in the parameters' order or by cups.
    Engine::Ready<Models::List<Models::Rank>> TrackRanksAsync(bool byCups);
    // How far the player has come from the rank that unlocks the track to the next one; above 1 for those beyond it.
    Engine::Ready<float> CupsFactorAsync(Models::Shared<Models::Track> track);

    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IProgressService& _progressService;
    Models::List<Models::Track> _cachedTracks;
    Models::List<Models::Track> _cachedNonDynamicTracks;  // those with surfaces of their own
    bool _isInitialized = false;
};

}
