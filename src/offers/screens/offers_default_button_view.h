/*
 * Declares an offer view that draws a product for a given display type and supplies its own text
 * for the time left, through an override of OfferView.
 */
#pragma once

#include "offers/screens/offer_view.h"
#include "offers/screens/offers_content_view.h"

namespace Tavren::Ui {

// An offer beside the hub's car.
class OffersDefaultButtonView final : public OfferView {
public:
    Engine::Task<> RenderAsync(ProductPtr product, Models::DisplayType type) override;

private:
    std::string TextOf(Engine::Duration left) const override;

    FIELD(Engine::Image, _backgroundImage);
    FIELD(OffersContentView, _offersContentView);
    INJECT(Services::IAssetsService, _assetsService);
};

}
