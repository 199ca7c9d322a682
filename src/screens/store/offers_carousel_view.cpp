/*
 * Fills a paging scroll with the offers of one place and turns its pages on a timer. RenderAsync
 * rebuilds pages and toggles but leaves the timer stopped, so Play has to follow it. A purchase
 * pauses the turning, and a successful one renders the same place again.
 */
#include "screens/store/offers_carousel_view.h"

#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/store_service.h"
#include "framework/utils/transform_extensions.h"
#include "screens/buying/buy_product.h"
#include "services/store/offers_service.h"
#include "services/store/store_apply_service.h"

namespace Tavren::Ui {

BEHAVIOUR(OffersCarouselView)

using namespace Models;
using Utils::TransformExtensions::Clear;

Engine::Task<bool> OffersCarouselView::RenderAsync(DisplayType place) {
    _place = place;
    _interval.Clear();
    Clear(&_offersScroll->Content());
    Clear(_offersTogglesParent.Get());
    // The old pages are already gone here, so an unavailable store leaves the carousel empty.
    if (!Context().Store().Available()) co_return false;
    const auto views = co_await _offersService->RenderAsync(&_offersScroll->Content(), place);
    for (const auto& view : views) {
        _toggleTemplate.Copy(_offersTogglesParent.Get());
        view->PurchaseListener().Subscribe(*this, &OffersCarouselView::ApplyPurchase);
    }
    if (views.empty()) co_return false;
    _offersTogglesParent->SetActive(views.size() > 1);
    _offersScroll->GoTo(0, false);
    co_return true;
}

void OffersCarouselView::Play() {
    _interval = Engine::Every(SnapDelay, [this] {
        // Under a pointer the ticks go on but turn nothing.
        if (_pointersOver == 0) _offersScroll->Advance();
    });
}

// The offer stays for as long as any other.
void OffersCarouselView::OnPointerExit(const Engine::PointerEvent&) {
    --_pointersOver;
    // Play replaces the running timer, so the next turn is a full SnapDelay away; a stopped
    // carousel stays stopped.
    if (_interval.IsActive()) Play();
}

Engine::Task<> OffersCarouselView::ApplyPurchase(Shared<Product> product) {
    _interval.Clear();
    if (!co_await BuyAsync(Context(), *_applyService, product)) {
        // The view may have been hidden during the awaited purchase, and a hidden one must not
        // start turning again.
        if (IsActiveAndEnabled()) Play();
        co_return;
    }
    const bool hasMore = co_await RenderAsync(_place);
    Object().SetActive(hasMore);
    if (hasMore) Play();
}

}
