/*
 * Binds the garage's service interfaces to their implementations in the container. The car assets
 * service is the exception: its instance exists outside the container.
 */
#include "garage/register.h"

#include "engine/core/container.h"
#include "framework/context.h"
#include "framework/framework_services.h"
#include "garage/default_car_service.h"
#include "garage/default_pilot_service.h"
#include "garage/shared_car_assets_service.h"
#include "hunts/hunt_service.h"
#include "progress/progress_service.h"
#include "roulette/roulette_service.h"
#include "tracks/tracks_service.h"

namespace Tavren::Services {

void RegisterGarage(Engine::Container& container) {
    container.Single<ICarService, DefaultCarService>();
    container.Single<IPilotService, DefaultPilotService>();
    // An object of the boot scene.
    container.Factory<ICarAssetsService>([&container] {
        SharedCarAssetsService* assets = SharedCarAssetsService::Instance();
        // Runs on each call of the factory, before the instance is handed out; the container is
        // captured by reference and has to outlive the factory.
        assets->Initialize(container.Get<Lumo::IContext>());
        return assets;
    });
}

}
