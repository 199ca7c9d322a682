/*
 * Declares a track source that keeps its visuals.
 */
#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/scene/template.h"
#include "race_engine/tracks/track_assets_service.h"

// The game's roads without their scenery.
class TestTracks final : public Tavren::Services::ITrackAssetsService {
public:
    Engine::Ready<Tavren::Services::TrackObjectResources> LoadResourcesAsync(std::string trackId) override;

private:
    // Owns the templates handed out as raw pointers, so it must outlive their users.
    std::map<std::string, std::unique_ptr<Engine::Template>> _visuals;
};
