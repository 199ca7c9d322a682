/*
 * Renders an offer as a full cell with colours, texts, prices, picture and granted items. All of
 * it is awaited in sequence between Take and StartTimer, so the countdown starts once the rest is
 * in place. The info button opens an overlay for the product that the cell holds at that moment.
 */
#include "screens/store/offers_default_cell.h"

#include "common/assets_service.h"
#include "framework/ui_service.h"
#include "screens/buying/product_price.h"
#include "screens/store/shop_offer_info_overlay.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(OffersDefaultCell)

using namespace Models;

void OffersDefaultCell::OnInjectComplete() {
    // The base subscribes the purchase tap; without this call the cell could not be bought from.
    OfferView::OnInjectComplete();
    _infoButton->ClickListener().Subscribe(*this, &OffersDefaultCell::OnInfoClick);
}

Engine::Task<> OffersDefaultCell::RenderAsync(ProductPtr product, DisplayType place) {
    Take(product);
    const OfferType type = Models::ProductExtensions::OfferType(*product);
    _backgroundImage->SetColor(co_await _assetsService->CellBackgroundColorAsync(type));
    _bottomStripesImage->SetColor(co_await _assetsService->CellBottomStripesColorAsync(type));
    _durationLayout->Get<Engine::Image>()->SetColor(co_await _assetsService->TimerBackgroundColorAsync(type));
    _titleText->SetText(co_await _offersService->TitleAsync(type));
    // The notes are asked for only if the layout has a place for them.
    if (_notesText) _notesText->SetText(co_await _offersService->NotesAsync(type));
    _currentPriceText->SetText(Lumo::ProductExtensions::NativePriceText(*product));
    _previousPriceText->SetText(ProductExtensions::GetProductPriceWithoutDiscountText(*product));
    // Take has already switched the discount layout, so the old price is seen only beside a
    // discount.
    _previousPriceText->Object().SetActive(_discountLayout->ActiveSelf());
    _priceLayout->SetActive(place != DisplayType::Entry);  // the offer's own screen has them below
    co_await _offersContentView->RenderAsync(product);
    co_await _offersCellsView->RenderAsync(product);
    StartTimer();
}

std::string OffersDefaultCell::TextOf(Engine::Duration left) const {
    return _timeService->DefaultFormat(left);
}

Engine::Task<> OffersDefaultCell::OnInfoClick() {
    if (!Product()) co_return;
    // The turn is held until the overlay's task ends, and a tap that gets none is dropped, so
    // quick taps do not stack overlays.
    const auto turn = _openingInfo.Take();
    if (!turn) co_return;
    co_await Context().Ui().OpenOverlayAsync<ShopOfferInfoOverlay>(Product());
}

}
