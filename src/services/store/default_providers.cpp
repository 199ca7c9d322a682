/*
 * Connects the store to the player's record and the parameters. Purchases are read from and
 * written to the record through its builder, the products come from the parameters, and the values
 * for filters are copied out in one go by RefreshAsync.
 */
#include "services/store/default_providers.h"

#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/product.h"
#include "model/properties.h"
#include "model/race.h"
#include "platform/device_preferences.h"

namespace Tavren::Services {

using namespace Models;

Engine::Ready<List<Product>> DefaultProductsProvider::ProductsAsync() {
    const Shared<StoreWrapper> store = ParamsOf(_paramsService)->Store;
    // Parameters without a store give an empty catalogue, not an error.
    co_return store ? store->Products : List<Product>();
}

Engine::Ready<> DefaultStorageProvider::StoreAsync(Shared<Purchase> purchase) {
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).Purchase(purchase).Build());
}

Engine::Ready<> DefaultStorageProvider::StoreAsync(List<Purchase> purchases, bool overwrite) {
    const Shared<Properties> player = PlayerOf(_userService);
    // The stored history goes in front: A and B stored with C given become A, B, C. Entries aren't
    // compared, so one that is given again appears twice.
    if (!overwrite) purchases.insert(purchases.begin(), player->Purchases.begin(), player->Purchases.end());
    co_await _userService.UpdateAsync(Properties::Builder(player).Purchases(std::move(purchases)).Build());
}

Engine::Ready<List<Purchase>> DefaultStorageProvider::PurchasesAsync() {
    co_return PlayerOf(_userService)->Purchases;
}

Engine::Ready<> DefaultFilterBaseProvider::RefreshAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    _session = Platform::SessionCount(Platform::DevicePreferences());
    _level = RaceIndexExtensions::CountRaces(player->RaceIndex);
    _hardValue = player->Collectables.Safe(CollectableType::Hard);
    _softValue = player->Collectables.Safe(CollectableType::Soft);
    // Stored as Unix seconds, and turned into the local time of the device.
    _createdAt = Engine::DateTime::FromUnixSeconds(_userService.Latest()->CreatedAt).ToLocal();
    co_return;
}

}
