/*
 * Closes the overlay when its close button is tapped; rendering makes no use of its argument.
 */
#include "hub/screens/rate_us_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RateUsOverlay)

void RateUsOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> RateUsOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
