#pragma once

#include "base/overlay.h"
#include "model/offers.h"
#include "screens/buying/shop_section_cell.h"

namespace Tavren::Services {
struct IStoreApplyService;
}

namespace Tavren::Ui {

// Keys for the hunt. True: some were bought; false: it was closed.
class ShopKeysOfferOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Stream<bool>& ResultListener() { return _onResultSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnCloseClick() override;
    Engine::Task<> OnPurchaseClick(ShopSectionCell::ProductPtr product);

    LIST_FIELD(ShopSectionCell, _cells);
    INJECT(Services::IStoreApplyService, _applyService);

    Engine::Subject<bool> _onResultSubject;
};

}
