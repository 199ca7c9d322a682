/*
 * Binds the garage's car and pilot interfaces to their default implementations in the container.
 */
#include "services/garage/register.h"

#include "engine/core/container.h"
#include "framework/context.h"
#include "framework/framework_services.h"
#include "services/garage/default_car_service.h"
#include "services/garage/default_pilot_service.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/progress_service.h"
#include "services/roulette/roulette_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

void RegisterGarage(Engine::Container& container) {
    container.Single<ICarService, DefaultCarService>();
    // NopPilotService has the same interface but isn't bound here, so the container's pilot is the
    // player's.
    container.Single<IPilotService, DefaultPilotService>();
}

}
