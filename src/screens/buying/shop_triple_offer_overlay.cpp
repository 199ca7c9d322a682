/*
 * Offers up to three purchases to a player short of gems and reports the outcome as a bool.
 * RenderAsync picks products for the missing amount and hides the cells left without one. A
 * purchase signal from a cell runs BuyAsync, and both ways out emit their result before the
 * overlay closes.
 */
#include "screens/buying/shop_triple_offer_overlay.h"

#include <algorithm>

#include "screens/buying/buy_product.h"
#include "services/store/store_apply_service.h"
#include "services/store/store_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopTripleOfferOverlay)

using namespace Models;

void ShopTripleOfferOverlay::OnInjectComplete() {
    for (ShopSectionCell* cell : _gemsCells)
        cell->PurchaseListener().Subscribe(*this, &ShopTripleOfferOverlay::OnPurchaseClick);
}

Engine::Task<> ShopTripleOfferOverlay::RenderAsync(Shared<NotEnoughContext> args) {
    const std::array<ProductPtr, 3> products = co_await GetProductsToRender(args->MissingAmount);
    // There must be at least three cells, because each place is indexed even when its product is
    // null.
    for (std::size_t i = 0; i < products.size(); ++i) {
        _gemsCells[i]->SetActive(products[i] != nullptr);
        if (products[i]) co_await _gemsCells[i]->RenderAsync(products[i], i == 1);
    }
}

// The pack that is large enough and the next one, around a bundle of that size. Where the shop has less, places stay
// empty.
Engine::Task<std::array<ShopTripleOfferOverlay::ProductPtr, 3>> ShopTripleOfferOverlay::GetProductsToRender(
    int missing) {
    List<Product> packs = co_await Services::StoreExtensions::ListAsync(Context().Store(), {TagType::Hard});
    const List<Product> triples = co_await Services::StoreExtensions::ListAsync(Context().Store(), {TagType::Triple});
    // Packs with extras go first, so that the indexes below count plain packs only.
    std::erase_if(packs, [](const ProductPtr& pack) { return ProductExtensions::Has(*pack, {TagType::Extra}); });

    // The search takes the first pack that covers the need, which is the smallest only while the
    // list comes in rising order.
    const auto covers = [missing](const ProductPtr& pack) {
        return ProductExtensions::AsSatchel(*pack).Collectables.Safe(CollectableType::Hard) >= missing;
    };
    const std::size_t last = packs.empty() ? 0 : packs.size() - 1;
    // When no pack is large enough, the search ends at packs.size() and is cut to the last one.
    // With packs of 100, 500 and 1000, a need of 300 gives 1, and a need of 2000 gives 3, cut to
    // 2.
    const std::size_t covering = std::min(std::size_t(std::ranges::find_if(packs, covers) - packs.begin()), last);
    // At the last pack the left place steps back, so the right one is still filled: of three
    // packs, covering 2 gives places 1 and 2. A single pack leaves the right place empty.
    const std::size_t left = covering == last && last > 0 ? last - 1 : covering;
    const auto at = [](const List<Product>& products, std::size_t index) {
        return index < products.size() ? products[index] : nullptr;
    };
    // The bundle list may be shorter than the packs, so the index is cut to its end; the empty
    // check comes first because size() - 1 would wrap around at zero.
    co_return std::array{at(packs, left),
                         triples.empty() ? nullptr : at(triples, std::min(covering, triples.size() - 1)),
                         at(packs, left + 1)};
}

Engine::Task<> ShopTripleOfferOverlay::OnCloseClick() {
    _onResultSubject.Emit(false);
    co_await CloseAsync();
}

Engine::Task<> ShopTripleOfferOverlay::OnPurchaseClick(ProductPtr product) {
    // A purchase that doesn't go through emits nothing and leaves the overlay open for another
    // try.
    if (!co_await BuyAsync(Context(), *_applyService, product)) co_return;
    _onResultSubject.Emit(true);
    co_await CloseAsync();
}

}
