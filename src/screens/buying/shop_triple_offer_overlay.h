#pragma once

#include <array>

#include "base/overlay.h"
#include "model/offers.h"
#include "screens/buying/shop_section_cell.h"

namespace Tavren::Services {
struct IStoreApplyService;
}

namespace Tavren::Ui {

// Three packs of gems for a player who lacks some. True: one was bought; false: it was closed.
class ShopTripleOfferOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Stream<bool>& ResultListener() { return _onResultSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    using ProductPtr = ShopSectionCell::ProductPtr;

    void OnInjectComplete() override;
    Engine::Task<std::array<ProductPtr, 3>> GetProductsToRender(int missing);
    Engine::Task<> OnCloseClick() override;
    Engine::Task<> OnPurchaseClick(ProductPtr product);

    LIST_FIELD(ShopSectionCell, _gemsCells);
    INJECT(Services::IStoreApplyService, _applyService);

    Engine::Subject<bool> _onResultSubject;
};

}
