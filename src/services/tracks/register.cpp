/*
 * Binds the tracks interface to its default implementation, whose constructor needs the user,
 * parameters and progress services from the container.
 */
#include "services/tracks/register.h"

#include "engine/core/container.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "services/progress/progress_service.h"
#include "services/tracks/default_tracks_service.h"

namespace Tavren::Services {

void RegisterTracks(Engine::Container& container) {
    container.Single<ITracksService, DefaultTracksService>();
}

}
