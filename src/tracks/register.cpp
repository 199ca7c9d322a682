/*
 * Binds the services that supply tracks, build roads and merge splines to their classes, and the
 * track assets to a factory.
 */
#include "tracks/register.h"

#include "engine/core/container.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "progress/progress_service.h"
#include "tracks/default_road_builder_service.h"
#include "tracks/default_spline_merger_service.h"
#include "tracks/default_tracks_service.h"
#include "tracks/shared_track_assets_service.h"

namespace Tavren::Services {

// The lambda asks for Instance() when it runs and not during registration, so the shared object
// needn't exist yet at this point.
void RegisterTracks(Engine::Container& container) {
    container.Single<ITracksService, DefaultTracksService>();
    container.Single<IRoadBuilderService, DefaultRoadBuilderService>();
    container.Single<ISplineMergerService, DefaultSplineMergerService>();
    // An object of the boot scene.
    container.Factory<ITrackAssetsService>([] { return SharedTrackAssetsService::Instance(); });
}

}
