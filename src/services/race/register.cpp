/*
 * Binds the race and rivals interfaces to their default classes in the container that the caller
 * passes in.
 */
#include "services/race/register.h"

#include "engine/core/container.h"
#include "framework/analytics_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/serialize_service.h"
#include "framework/user_service.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/race/default_race_service.h"
#include "services/race/default_rivals_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

void RegisterRace(Engine::Container& container) {
    // The first type argument is the interface to ask for, the second the class behind it; another
    // implementation changes just the second.
    container.Single<IRivalsService, DefaultRivalsService>();
    container.Single<IRaceService, DefaultRaceService>();
}

}
