/*
 * Subscribes closing the overlay to clicks on its close button, once injection is complete.
 */
#include "garage/screens/car_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(CarInfoOverlay)

void CarInfoOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> CarInfoOverlay::RenderAsync(Models::Shared<Models::Car>) {
    return {};
}

}
