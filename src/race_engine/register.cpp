/*
 * Binds the interfaces from which tracks and cars are built to their implementations, some as
 * plain types and others through factories that hand out instances which exist already.
 */
#include "race_engine/register.h"

#include "engine/core/container.h"
#include "framework/context.h"
#include "framework/params_service.h"
#include "race_engine/car/shared_car_assets_service.h"
#include "race_engine/driving/default_cards_service.h"
#include "race_engine/shared_object_pool_service.h"
#include "race_engine/tracks/default_road_builder_service.h"
#include "race_engine/tracks/default_spline_merger_service.h"
#include "race_engine/tracks/shared_track_assets_service.h"

namespace Tavren::Services {

void RegisterRaceEngine(Engine::Container& container) {
    container.Single<ICardsService, DefaultCardsService>();
    container.Single<IRoadBuilderService, DefaultRoadBuilderService>();
    container.Single<ISplineMergerService, DefaultSplineMergerService>();
    // Objects of the boot scene.
    container.Factory<IObjectPoolService>([] { return SharedObjectPoolService::Instance(); });
    container.Factory<ITrackAssetsService>([] { return SharedTrackAssetsService::Instance(); });
    // The lambda keeps the container by reference, so the container must outlive it. The assets
    // get their context on every call of this factory, before anyone receives them.
    container.Factory<ICarAssetsService>([&container] {
        SharedCarAssetsService* assets = SharedCarAssetsService::Instance();
        assets->Initialize(container.Get<Lumo::IContext>());
        return assets;
    });
}

}
