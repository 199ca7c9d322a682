/*
 * Declares the overlay that lists the contents of one product, cell by cell, and opens a further
 * overlay for a box or car that the player asks about.
 */
#pragma once

#include "base/overlay.h"
#include "screens/store/shop_offer_info_cell.h"

namespace Tavren::Services {
struct IOffersService;
}

namespace Tavren::Ui {

// Everything that an offer grants.
class ShopOfferInfoOverlay final : public Services::BaseOverlay<Models::Product> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Product> product) override;

private:
    Engine::Task<> OpenBoxInfo(Models::Shared<Models::Box> box);
    Engine::Task<> OpenCarInfo(Models::Shared<Models::Car> car);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::SceneObject, _cellsParent);
    TEMPLATE_FIELD(ShopOfferInfoCell, _cellTemplate);
    INJECT(Services::IOffersService, _offersService);
};

}
