/*
 * Closes the level-up overlay on a click of its close button, subscribed once injection is
 * complete.
 */
#include "garage/screens/car_level_up_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(CarLevelUpOverlay)

void CarLevelUpOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> CarLevelUpOverlay::RenderAsync(Models::Shared<Models::CarLevelUpContext>) {
    return {};
}

}
