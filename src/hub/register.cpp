/*
 * Binds the hub's service interfaces to the classes that implement them, so that screens can have
 * them injected by interface.
 */
#include "hub/register.h"

#include "boxes/boxes_service.h"
#include "common/lazy_behaviour_collectables_service.h"
#include "common/shared_assets_service.h"
#include "engine/core/container.h"
#include "events/events_service.h"
#include "framework/framework_services.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "hub/lazy_behaviour_tabs_service.h"
#include "progress/activity_service.h"
#include "store/daily_service.h"

namespace Tavren::Services {

void RegisterHub(Engine::Container& container) {
    // Goes through Instance(), so the container gives out the object that SharedAssetsService
    // itself shares instead of constructing another.
    container.Factory<IAssetsService>([] { return SharedAssetsService::Instance(); });
    container.Single<ICollectablesService, LazyBehaviourCollectablesService>();
    container.Single<ITabsService, LazyBehaviourTabsService>();
}

}
