/*
 * Offers nitro for an advertisement or for a store purchase, and tells how much it would raise the
 * pilot's score. A render fills the text first, then the advertisement's half, then the product's
 * half, whose product is kept for the tap. An advertisement is paid out here through
 * AddCollectable, while a purchase is left whole to BuyAsync. One latch covers both buttons, so
 * the two handlers don't overlap.
 */
#include "screens/buying/shop_nitro_purchase_overlay.h"

#include "common/collectables_service.h"
#include "engine/core/format.h"
#include "framework/ads_service.h"
#include "framework/localization_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/buying/buy_product.h"
#include "services/garage/pilot_service.h"
#include "services/store/store_apply_service.h"
#include "services/store/store_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopNitroPurchaseOverlay)

using namespace Models;

void ShopNitroPurchaseOverlay::OnInjectComplete() {
    _adButton->ClickListener().Subscribe(*this, &ShopNitroPurchaseOverlay::OnAdClick);
    _purchaseButton->ClickListener().Subscribe(*this, &ShopNitroPurchaseOverlay::OnPurchaseClick);
}

Engine::Task<> ShopNitroPurchaseOverlay::RenderAsync(Shared<UnitRef>) {
    const Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    const Shared<Pilot> boosted = co_await _pilotService->ApplyUltraNitroAsync(pilot);
    const Lumo::ILocalizationService& texts = Context().Localization();
    // The text gets the gain alone: a pilot at 540 who would reach 600 reads 60.
    _descriptionText->SetText(Engine::Format(texts.GetString("purchase_nitro_text"),
                                             boosted->DisplayMetaScore() - pilot->DisplayMetaScore()));
    _freeNitroAmountText->SetText(Engine::Format("x{0}", AdsNitroCount));
    RenderAdvertisement();
    co_await RenderProduct();
}

// Availability is looked at once per render; nothing here polls for a change.
void ShopNitroPurchaseOverlay::RenderAdvertisement() {
    const Services::NitroReward placement;
    const bool isAvailable = Context().Ads().Available(placement);
    _freeButtonText->SetText(Context().Localization().GetString(isAvailable ? "free" : "try_later"));
    _noAdsHintLayout->SetActive(!isAvailable);
    _adButton->SetInteractable(isAvailable);
    // The list needs both sprites, since at() throws for a missing index.
    _adButtonBackground->SetSprite(_backgroundSpites->at(isAvailable ? 0 : 1));
    if (isAvailable) Context().Analytics().Event(Services::RewardedOffer(placement));
}

Engine::Task<> ShopNitroPurchaseOverlay::RenderProduct() {
    List<Product> products;
    // With the store unavailable the list stays empty and is treated like a shop without nitro:
    // "x0", "0.00$" and a button that can't be tapped.
    if (Context().Store().Available())
        products = co_await Services::StoreExtensions::ListAsync(Context().Store(), {TagType::Nitro, TagType::Extra});
    _nitroProduct = products.empty() ? nullptr : products.front();
    // Checks the contents too, because front() below needs at least one.
    const bool isSold = _nitroProduct && !_nitroProduct->Contents.empty();
    _purchaseNitroAmountText->SetText("x" + (isSold ? _nitroProduct->Contents.front().Value : "0"));
    _purchasePriceText->SetText(isSold ? Lumo::ProductExtensions::NativePriceText(*_nitroProduct) : "0.00$");
    _purchaseButton->SetInteractable(isSold);
}

Engine::Task<> ShopNitroPurchaseOverlay::OnAdClick() {
    const auto turn = _busy.Take();
    if (!turn) co_return;
    // Without a reward the overlay stays open, so the purchase is still at hand.
    if (!co_await Context().Ads().RewardedAsync(std::make_shared<const Services::NitroReward>())) co_return;
    co_await AddCollectable(CollectableType::Nitro, AdsNitroCount);
    co_await CloseAsync();
    _onNitroPurchasedSubject.Emit();
}

Engine::Task<> ShopNitroPurchaseOverlay::AddCollectable(CollectableType type, int amount) {
    const Shared<Properties> player = PlayerOf(Context().User());
    const Collectable gain{type, amount};
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase({gain})).Build());
    co_await Context().Ads().ClosedAsync();
    co_await _collectablesService->AppendAsync({gain});
    Context().Analytics().Event(Services::ResourceReceived(gain, Services::ResourceSourceType::Offer));
}

Engine::Task<> ShopNitroPurchaseOverlay::OnPurchaseClick() {
    if (!_nitroProduct) co_return;
    const auto turn = _busy.Take();
    if (!turn) co_return;
    // The emit comes before closing here and after it in OnAdClick, so listeners can't count on
    // the overlay being open or closed.
    if (co_await BuyAsync(Context(), *_applyService, _nitroProduct)) _onNitroPurchasedSubject.Emit();
    co_await CloseAsync();
}

}
