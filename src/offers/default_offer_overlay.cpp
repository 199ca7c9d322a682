/*
 * Waits for the cell that fits the product's offer type, copies it under the cell parent and lets
 * the copy draw the offer.
 */
#include "offers/default_offer_overlay.h"

#include "engine/scene/template.h"
#include "offers/offers_ui_service.h"

namespace Tavren::Services {

using namespace Models;

Engine::Task<> DefaultOfferOverlay::RenderAsync(Shared<DefaultOfferContext> context) {
    const Engine::Template* cell =
        co_await _offersUiService->CellAsync(ProductExtensions::OfferType(*context->Product));
    const Engine::Ref<IOffersView> view = Engine::Copy<IOffersView>(cell, &*_cellParent);
    // Subscribed before rendering is awaited, so a purchase made meanwhile is passed on too.
    view->PurchaseListener().Subscribe(*this, [this](const Shared<Product>& product) { _purchase.Emit(product); });
    co_await view->RenderAsync(context->Product, context->Type);
}

BEHAVIOUR(DefaultOfferOverlay)

}
