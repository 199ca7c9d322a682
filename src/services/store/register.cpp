/*
 * Binds the store's interfaces to their implementations in the container. The constructor of
 * LazyStoreService asks for the three providers that are bound here too, and also for settings, a
 * logger and the platform, which have to be bound elsewhere.
 */
#include "services/store/register.h"

#include "base/buffered_storage_service.h"
#include "common/collectables_service.h"
#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "framework/ui_service.h"
#include "platform/purchases.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/store/default_daily_service.h"
#include "services/store/default_providers.h"
#include "services/store/default_store_apply_service.h"
#include "services/store/lazy_store_service.h"
#include "services/store/store_ui_service.h"

namespace Tavren::Services {

void RegisterStore(Engine::Container& container) {
    container.Single<Lumo::IStoreService, LazyStoreService>();
    // Has to name the same class as the line above: the purchases to be confirmed are those that
    // the store itself has taken.
    container.Single<IPaidPurchases, LazyStoreService>();
    container.Single<IStoreApplyService, DefaultStoreApplyService>();
    container.Single<IProductsProvider, DefaultProductsProvider>();
    container.Single<IFilterBaseProvider, DefaultFilterBaseProvider>();
    container.Single<IStorageProvider, DefaultStorageProvider>();
    container.Single<IDailyService, DefaultDailyService>();
}

}
