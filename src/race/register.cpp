/*
 * Binds the interfaces of the race services to their implementations in the container.
 */
#include "race/register.h"

#include "boxes/boxes_service.h"
#include "engine/core/container.h"
#include "framework/analytics_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/serialize_service.h"
#include "framework/user_service.h"
#include "garage/car_service.h"
#include "progress/progress_service.h"
#include "race/default_race_service.h"
#include "race/default_rivals_service.h"
#include "race_engine/driving/default_cards_service.h"
#include "race_engine/shared_object_pool_service.h"
#include "tracks/tracks_service.h"

namespace Tavren::Services {

// Only sets up bindings. The object pool is bound through a lambda, so its instance is looked up
// when the container runs that lambda and not by this function; the scene that holds the pool must
// be there by then.
void RegisterRace(Engine::Container& container) {
    container.Single<ICardsService, DefaultCardsService>();
    // An object of the boot scene.
    container.Factory<IObjectPoolService>([] { return SharedObjectPoolService::Instance(); });
    container.Single<IRivalsService, DefaultRivalsService>();
    container.Single<IRaceService, DefaultRaceService>();
}

}
