/*
 * Declares the button form of an offer, which leaves taps, discount and timer to its base and adds
 * a background, the big picture and its own time format.
 */
#pragma once

#include "screens/store/offer_view.h"
#include "screens/store/offers_content_view.h"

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
