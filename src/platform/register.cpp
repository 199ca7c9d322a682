/*
 * Binds the platform interfaces to local implementations. The SDK, the analytics client and the
 * shop are built during the call, not at the first request, so the world must exist by then and a
 * bad price file raises its error from here.
 */
#include "platform/register.h"

#include "engine/core/container.h"
#include "engine/scene/world.h"
#include "platform/analytics_client.h"
#include "platform/haptics.h"
#include "platform/local_publisher_sdk.h"
#include "platform/local_purchases.h"

namespace Platform {

void RegisterPlatform(Engine::Container& container) {
    const std::filesystem::path folder = Engine::World::Current().Settings().PersistentData / "analytics";
    // The lambda's shared pointer keeps the object alive, and every request gets the same one.
    container.Factory<IPublisherSdk>(
        [sdk = std::make_shared<LocalPublisherSdk>(folder / "publisher.jsonl")] { return sdk.get(); });
    container.Factory<IAnalyticsClient>(
        [client = std::make_shared<FileAnalyticsClient>(folder / "events.jsonl")] { return client.get(); });
    const auto shop = std::make_shared<LocalPurchases>(
        ReadPriceList(Engine::World::Current().Settings().Assets / "settings/prices.json"));
    container.Factory<IPurchasePlatform>([shop] { return shop.get(); });
    container.Single<IHapticsDevice, SilentHaptics>();
}

}
