/*
 * Lists the products tagged as keys, one to a cell, and sells the one that is tapped. Cells are
 * subscribed on injection and only filled on render. The outcome goes out before the overlay
 * closes, as true after a purchase and false on closing.
 */
#include "screens/buying/shop_keys_offer_overlay.h"

#include "screens/buying/buy_product.h"
#include "services/store/store_apply_service.h"
#include "services/store/store_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopKeysOfferOverlay)

using namespace Models;

void ShopKeysOfferOverlay::OnInjectComplete() {
    for (ShopSectionCell* cell : _cells)
        cell->PurchaseListener().Subscribe(*this, &ShopKeysOfferOverlay::OnPurchaseClick);
}

Engine::Task<> ShopKeysOfferOverlay::RenderAsync(Shared<NotEnoughContext>) {
    const List<Product> products = co_await Services::StoreExtensions::ListAsync(Context().Store(), {TagType::Keys});
    // There is room for as many as there are cells.
    for (std::size_t i = 0; i < _cells.size(); ++i) {
        // With three cells and two products the third cell is hidden; a fourth product would not
        // be shown.
        _cells[i]->SetActive(i < products.size());
        if (i < products.size()) co_await _cells[i]->RenderAsync(products[i], true);
    }
}

Engine::Task<> ShopKeysOfferOverlay::OnCloseClick() {
    _onResultSubject.Emit(false);
    co_await CloseAsync();
}

Engine::Task<> ShopKeysOfferOverlay::OnPurchaseClick(ShopSectionCell::ProductPtr product) {
    // A purchase that fails emits nothing and leaves the overlay open for another try.
    if (!co_await BuyAsync(Context(), *_applyService, product)) co_return;
    _onResultSubject.Emit(true);
    co_await CloseAsync();
}

}
