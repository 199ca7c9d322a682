/*
 * Binds the roulette and wheel interfaces to their implementations in the container, each as a
 * single shared instance, so users depend on the interfaces alone.
 */
#include "roulette/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "garage/car_service.h"
#include "progress/virtual_time_service.h"
#include "roulette/default_roulette_service.h"
#include "roulette/default_wheel_service.h"

namespace Tavren::Services {

void RegisterRoulette(Engine::Container& container) {
    container.Single<IRouletteService, DefaultRouletteService>();
    container.Single<IWheelService, DefaultWheelService>();
}

}
