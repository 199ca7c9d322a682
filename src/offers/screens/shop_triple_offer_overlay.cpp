/*
 * Makes a click on the close button run CloseAsync, with the subscription made at the end of
 * injection.
 */
#include "offers/screens/shop_triple_offer_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopTripleOfferOverlay)

void ShopTripleOfferOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> ShopTripleOfferOverlay::RenderAsync(Models::Shared<Models::NotEnoughContext>) {
    return {};
}

}
