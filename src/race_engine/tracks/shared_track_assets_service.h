#pragma once

#include <map>
#include <memory>

#include "framework/single_instance.h"
#include "race_engine/tracks/track_assets_service.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

// Finds the templates of a track by its id. Each layout has a folder tracks/LAYOUT with its Spline, its Attributes and
// its Scenery; a track is a layout at a time of day: greenValleyNight. Lives in the boot scene.
class SharedTrackAssetsService final : public Engine::Behaviour,
                                       public ITrackAssetsService,
                                       public Lumo::SingleInstance<SharedTrackAssetsService> {
public:
    SharedTrackAssetsService();
    ~SharedTrackAssetsService() override;

    Engine::Ready<TrackObjectResources> LoadResourcesAsync(std::string trackId) override;
    // The layouts that there are, sorted.
    static std::vector<std::string> ListLayouts();

private:
    void OnWake() override { Claim(*this); }

    std::vector<std::string> _layouts;
    std::map<std::pair<std::string, DayTime>, std::unique_ptr<Engine::Template>> _visuals;
};

}
