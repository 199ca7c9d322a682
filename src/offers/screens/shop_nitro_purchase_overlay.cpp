/*
 * Hooks the close button up to CloseAsync after injection; before that the button can't be relied
 * on.
 */
#include "offers/screens/shop_nitro_purchase_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopNitroPurchaseOverlay)

void ShopNitroPurchaseOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> ShopNitroPurchaseOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
