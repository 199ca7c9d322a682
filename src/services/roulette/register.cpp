/*
 * Binds IRouletteService to DefaultRouletteService as a single registration in the container, for
 * which the class must be a complete type here.
 */
#include "services/roulette/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "services/garage/car_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/roulette/default_roulette_service.h"

namespace Tavren::Services {

void RegisterRoulette(Engine::Container& container) {
    container.Single<IRouletteService, DefaultRouletteService>();
}

}
