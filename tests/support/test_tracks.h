#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/scene/template.h"
#include "tracks/track_assets_service.h"

// Every layout of the speed table as the same winding, hilly loop, as long as the table says and with its speeds.
class TestTracks final : public Tavren::Services::ITrackAssetsService {
public:
    // Bends to both sides, radius 5 to 10, and slopes up to one in eight.
    static constexpr const char* Loop =
        "0 0 0; 0 0 20; 4 1 32; 16 2 36; 28 1 32; 30 0 22; 38 0.5 14; 50 0 12; 54 0 2; 50 1.5 -10; 38 2 -14; "
        "26 1 -10; 18 0.5 -18; 6 0 -18";

    Engine::Task<Tavren::Services::TrackObjectResources> LoadResourcesAsync(std::string trackId) override;

private:
    struct Templates {
        std::unique_ptr<Engine::Template> Spline, Attributes, Visual;
    };
    std::map<std::string, Templates> _tracks;
};
