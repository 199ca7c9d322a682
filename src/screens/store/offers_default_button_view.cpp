/*
 * Renders an offer as a button in the order that its base needs, with the product taken first,
 * colour, title and picture awaited next and the timer started last; the place is ignored.
 */
#include "screens/store/offers_default_button_view.h"

#include "common/assets_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(OffersDefaultButtonView)

Engine::Task<> OffersDefaultButtonView::RenderAsync(ProductPtr product, Models::DisplayType) {
    Take(product);
    const Models::OfferType type = Models::ProductExtensions::OfferType(*product);
    _backgroundImage->SetColor(co_await _assetsService->CellBackgroundColorAsync(type));
    _titleText->SetText(co_await _offersService->TitleAsync(type));
    co_await _offersContentView->RenderAsync(product);
    StartTimer();
}

std::string OffersDefaultButtonView::TextOf(Engine::Duration left) const {
    return _timeService->ExtendedFormat(left);
}

}
