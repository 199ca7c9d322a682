/*
 * Declares the detailed cell of an offer, which builds on the shared offer base and hands the
 * picture and the granted items to two nested views.
 */
#pragma once

#include "engine/core/latch.h"
#include "screens/store/offer_view.h"
#include "screens/store/offers_cells_view.h"
#include "screens/store/offers_content_view.h"

namespace Tavren::Ui {

// An offer with its picture, what it grants and its price.
class OffersDefaultCell final : public OfferView {
public:
    Engine::Task<> RenderAsync(ProductPtr product, Models::DisplayType type) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnInfoClick();
    std::string TextOf(Engine::Duration left) const override;

    FIELD(Engine::Image, _backgroundImage);
    FIELD(Engine::Image, _bottomStripesImage);
    // Optional in the layout, so check it before use.
    OPTIONAL_FIELD(Engine::Text, _notesText);
    FIELD(Engine::SceneObject, _priceLayout);
    FIELD(Engine::Text, _previousPriceText);
    FIELD(Engine::Text, _currentPriceText);
    FIELD(Engine::Button, _infoButton);
    FIELD(OffersContentView, _offersContentView);
    FIELD(OffersCellsView, _offersCellsView);
    INJECT(Services::IAssetsService, _assetsService);

    // Shared by all info taps of this cell; whoever holds its turn is the one opening the overlay.
    Engine::Latch _openingInfo;
};

}
