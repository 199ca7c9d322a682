/*
 * Shows a single offer with its notes, prices and a large cell, and announces the purchase when
 * the player accepts. RenderAsync keeps its arguments, and OnActionClick later reads the product
 * from them. The overlay sells nothing itself.
 */
#include "screens/store/default_offer_overlay.h"

#include "engine/scene/template.h"
#include "framework/utils/transform_extensions.h"
#include "screens/buying/product_price.h"
#include "screens/store/offers_ui_service.h"
#include "services/store/offers_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DefaultOfferOverlay)

using namespace Models;

void DefaultOfferOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &DefaultOfferOverlay::OnActionClick);
}

Engine::Task<> DefaultOfferOverlay::RenderAsync(Shared<DefaultOfferContext> args) {
    const ProductPtr product = args->Product;
    const OfferType type = Models::ProductExtensions::OfferType(*product);
    // Stored before the first wait, so a click during the rest of the render already finds its
    // product.
    _lastRenderArgs = args;
    _notesText->SetText(co_await _offersService->NotesAsync(type));
    _currentPriceText->SetText(Lumo::ProductExtensions::NativePriceText(*product));
    _previousPriceText->SetText(ProductExtensions::GetProductPriceWithoutDiscountText(*product));
    // The old price is shown only if the product has a discount text; otherwise the two prices
    // would stand side by side without a reason.
    _previousPriceText->Object().SetActive(!ProductExtensions::DiscountText(*product).empty());

    // Removes the cell of an earlier render, so a repeated call does not stack a second one.
    Utils::TransformExtensions::Clear(_cellParent.Get());
    const Engine::Template* source = co_await _offersUiService->CellAsync(type);
    const auto cell = Engine::Copy<Services::IOffersView>(source, _cellParent.Get());
    // The cell is for display here, and buying goes through _actionButton. A look without a button
    // of its own is left as it is.
    if (auto* button = cell->Object().Get<Engine::Button>()) button->SetInteractable(false);
    co_await cell->RenderAsync(product, args->Type);
}

// The product is read after the close, from the arguments of the latest render.
Engine::Task<> DefaultOfferOverlay::OnActionClick() {
    co_await CloseAsync();
    _onPurchaseSubject.Emit(_lastRenderArgs->Product);
}

}
