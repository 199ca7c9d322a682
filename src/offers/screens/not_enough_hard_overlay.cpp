/*
 * Subscribes the close button once injection is complete, so that a click runs CloseAsync on this
 * overlay.
 */
#include "offers/screens/not_enough_hard_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughHardOverlay)

void NotEnoughHardOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> NotEnoughHardOverlay::RenderAsync(Models::Shared<Models::NotEnoughContext>) {
    return {};
}

}
