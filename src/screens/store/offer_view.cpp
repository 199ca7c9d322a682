/*
 * Runs what offer views share: taps, the discount label and the countdown. Take stores the
 * product, and both a tap and StartTimer work on the one stored last, so Take has to come first.
 * The timer rewrites the time left at each tick and, when none is left, stops and emits the
 * product as expired.
 */
#include "screens/store/offer_view.h"

#include "engine/scene/world.h"
#include "framework/user_service.h"
#include "screens/buying/product_price.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

void OfferView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ClickListener().Subscribe(*this, [this] {
        if (_product) _onPurchaseSubject.Emit(_product);
    });
}

void OfferView::OnEnable() {
    // Hiding stopped the timer, so a view shown again has to restart it for the product it still
    // holds.
    if (_product) StartTimer();
}

void OfferView::Take(ProductPtr product) {
    _product = product;
    const std::string discount = ProductExtensions::DiscountText(*product);
    _discountLayout->SetActive(!discount.empty());
    _discountText->SetText(discount);
}

void OfferView::StartTimer() {
    _interval.Clear();
    _durationLayout->SetActive(false);
    // A zero duration means no time limit: the layout stays hidden and no timer runs.
    if (Lumo::ProductExtensions::Duration(*_product) == Engine::Duration()) return;
    _interval = Engine::Every(DefaultInterval, [this] { OnIntervalLoop(); }, true);
}

void OfferView::OnIntervalLoop() {
    const Engine::Duration left = Models::ProductExtensions::TimeLeft(*_product, Context().User());
    const bool isOver = left <= Engine::Duration();
    _durationLayout->SetActive(!isOver);
    if (!isOver) return _durationText->SetText(TextOf(left));
    // Stopped before the event goes out, so a listener that renders this view again does not lose
    // its new timer.
    _interval.Clear();
    _onExpireSubject.Emit(_product);
}

}
