#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/scene/template.h"
#include "tracks/track_assets_service.h"

// Every layout of the speed table as the same winding loop on level ground, as long as the table says and with its
// speeds.
class TestTracks final : public Tavren::Services::ITrackAssetsService {
public:
    // Bends to both sides, radius 5 to 10.
    static constexpr const char* Loop =
        "0 0 0; 0 0 20; 4 0 32; 16 0 36; 28 0 32; 30 0 22; 38 0 14; 50 0 12; 54 0 2; 50 0 -10; 38 0 -14; 26 0 -10; "
        "18 0 -18; 6 0 -18";

    Engine::Task<Tavren::Services::TrackObjectResources> LoadResourcesAsync(std::string trackId) override;

private:
    struct Templates {
        std::unique_ptr<Engine::Template> Spline, Attributes, Visual;
    };
    std::map<std::string, Templates> _tracks;
};
