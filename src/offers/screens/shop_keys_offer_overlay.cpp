/*
 * Lets the close button run CloseAsync, subscribed when injection completes and the button can be
 * used.
 */
#include "offers/screens/shop_keys_offer_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopKeysOfferOverlay)

void ShopKeysOfferOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> ShopKeysOfferOverlay::RenderAsync(Models::Shared<Models::NotEnoughContext>) {
    return {};
}

}
