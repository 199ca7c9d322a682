/*
 * Sells a product, from the check of the wallet to the handing out of the goods, and holds the gem
 * check and the gem payment. BuyAsync compares price and balance first, and asks HasGemsAsync
 * before it offers coins. Only when the wallet covers the price does it go to the store, and from
 * there to the apply service. SpendGemsAsync checks no balance itself, so a caller has to ask
 * HasGemsAsync before it.
 */
#include "screens/buying/buy_product.h"

#include "base/audio_track_service.h"
#include "common/widgets/blocking_loading_overlay.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/context.h"
#include "framework/logger_service.h"
#include "framework/store_service.h"
#include "model/analytics_events.h"
#include "model/offers.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/buying/not_enough_hard_overlay.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "services/store/store_apply_service.h"

namespace Tavren::Ui {

using namespace Models;

Engine::Task<bool> BuyAsync(Lumo::IContext& context, Services::IStoreApplyService& applyService,
                            Shared<Product> product) {
    Engine::InputGuard guard;
    const CompositeCollectable price = ProductExtensions::AsSubtract(*product).Collectables;
    const CompositeCollectable wallet = PlayerOf(context.User())->Collectables;
    if (!wallet.Enough(price)) {
        // Gems come first: at a price of 50 gems and 100 coins, a player with 20 gems and no coins
        // gets the packs, and the false from here skips the coin overlay.
        if (co_await HasGemsAsync(context, price.Safe(CollectableType::Hard), GemsPrompt::Packs))
            co_await context.Ui().OpenOverlayAsync<NotEnoughSoftOverlay>(
                Share(NotEnoughContext{wallet.Diff(price, CollectableType::Soft)}));
        co_return false;
    }

    const auto notice = co_await context.Ui().OpenOverlayAsync<BlockingLoadingOverlay>();
    // A handler can't contain co_await, so the exception is kept here and dealt with after the try
    // block.
    std::exception_ptr failure;
    bool isGranted = false;
    try {
        co_await context.Store().PurchaseAsync(product);
        co_await notice->CloseAsync();
        const Engine::Task<bool> grant = applyService.ApplyAsync(product);
        guard.Release();  // the goods are there; what shows them may ask for taps
        isGranted = co_await grant;
    } catch (...) {
        failure = std::current_exception();
    }
    if (!failure) co_return isGranted;
    context.Logger().Error(failure);
    co_await notice->CloseAsync();
    co_return false;
}

Engine::Task<bool> HasGemsAsync(Lumo::IContext& context, int price, GemsPrompt prompt,
                                Services::IAudioTrackService* sounds) {
    // With 30 gems and a price of 50 this is 20; with exactly 50 it is 0 and the price can be
    // paid.
    const int missing = price - PlayerOf(context.User())->Collectables.Safe(CollectableType::Hard);
    if (missing <= 0) co_return true;
    if (sounds) sounds->Play(Services::AudioTrackType::TapUnavailable);
    const auto args = Share(NotEnoughContext{missing});
    if (prompt == GemsPrompt::Notice)
        co_await context.Ui().OpenOverlayAsync<NotEnoughHardOverlay>(args);
    else
        co_await context.Ui().OpenOverlayAsync<ShopTripleOfferOverlay>(args);
    co_return false;
}

Engine::Ready<> SpendGemsAsync(Lumo::IContext& context, Collectable price, Services::ResourceSinkType sink) {
    const Shared<Properties> player = PlayerOf(context.User());
    co_await context.User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Decrease({price})).Build());
    // Reported after the update, so a spending that threw on the way is not counted.
    context.Analytics().Event(Services::ResourceSpent(price, sink));
}

}
