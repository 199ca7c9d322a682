/*
 * Puts key packs on sale in a set of cells and answers through a stream. Each cell passes the
 * product it shows to OnPurchaseClick, which leaves the payment and the goods to BuyAsync with the
 * apply service. Closing takes the other path, through OnCloseClick.
 */
#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "model/collectable.h"
#include "model/offers.h"
#include "screens/buying/shop_section_cell.h"

namespace Tavren::Services {
struct IStoreApplyService;
}

namespace Tavren::Ui {

// Keys for the hunt. True: some were bought; false: it was closed.
class ShopKeysOfferOverlay final : public Services::BaseOverlay<Models::NotEnoughContext>,
                                   public Services::ICollectablesNeeds {
public:
    Engine::Stream<bool>& ResultListener() { return _onResultSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

    std::vector<Models::CollectableType> NeededCollectables() const override {
        return {Models::CollectableType::Keys, Models::CollectableType::Hard};
    }
    bool NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>&) const override { return true; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OnCloseClick() override;
    Engine::Task<> OnPurchaseClick(ShopSectionCell::ProductPtr product);

    // Their number limits how many products can be offered.
    LIST_FIELD(ShopSectionCell, _cells);
    INJECT(Services::IStoreApplyService, _applyService);

    // Silent when a purchase fails, as the overlay is still open then.
    Engine::Subject<bool> _onResultSubject;
};

}
