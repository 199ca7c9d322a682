/*
 * Binds the store's interfaces to their implementations. Three of them are registered as singles
 * by type. The offers UI service goes through a factory instead, because its object is a behaviour
 * that claims its place when it wakes.
 */
#include "screens/store/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "screens/store/default_daily_ui_service.h"
#include "screens/store/default_offers_service.h"
#include "screens/store/default_store_ui_service.h"
#include "screens/store/shared_offers_ui_service_behaviour.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/store/daily_service.h"

namespace Tavren::Services {

void RegisterStoreScreens(Engine::Container& container) {
    container.Single<IDailyUiService, DefaultDailyUiService>();
    container.Single<IStoreUiService, DefaultStoreUiService>();
    container.Single<IOffersService, DefaultOffersService>();
    // This only looks the behaviour up, so it has to be awake before offers are rendered.
    container.Factory<IOffersUiService>([] { return SharedOffersUiServiceBehaviour::Instance(); });
}

}
