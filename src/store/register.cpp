/*
 * Binds the interfaces of the store to their classes: the purchases, the handing out of goods, the
 * providers, the daily deals and the store's screens.
 */
#include "store/register.h"

#include "base/buffered_storage_service.h"
#include "boxes/boxes_service.h"
#include "boxes/boxes_ui_service.h"
#include "common/collectables_service.h"
#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "framework/ui_service.h"
#include "garage/car_service.h"
#include "platform/purchases.h"
#include "progress/progress_service.h"
#include "progress/virtual_time_service.h"
#include "store/default_daily_service.h"
#include "store/default_daily_ui_service.h"
#include "store/default_providers.h"
#include "store/default_store_apply_service.h"
#include "store/default_store_ui_service.h"
#include "store/lazy_store_service.h"

namespace Tavren::Services {

void RegisterStore(Engine::Container& container) {
    // LazyStoreService serves two interfaces, this one and IPaidPurchases, so whoever replaces it
    // here must look at the next binding too.
    container.Single<Lumo::IStoreService, LazyStoreService>();
    container.Single<IPaidPurchases, LazyStoreService>();
    container.Single<IStoreApplyService, DefaultStoreApplyService>();
    container.Single<IProductsProvider, DefaultProductsProvider>();
    container.Single<IFilterBaseProvider, DefaultFilterBaseProvider>();
    container.Single<IStorageProvider, DefaultStorageProvider>();
    container.Single<IDailyService, DefaultDailyService>();
    // Its constructor also takes IBoxesUiService and IAdsService, which aren't bound in this
    // function; the container needs them from another registration before it can build this one.
    container.Single<IDailyUiService, DefaultDailyUiService>();
    container.Single<IStoreUiService, DefaultStoreUiService>();
}

}
