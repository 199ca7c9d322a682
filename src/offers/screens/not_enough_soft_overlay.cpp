/*
 * Ties the close button to CloseAsync as soon as injection is complete; the button must exist by
 * then.
 */
#include "offers/screens/not_enough_soft_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughSoftOverlay)

void NotEnoughSoftOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> NotEnoughSoftOverlay::RenderAsync(Models::Shared<Models::NotEnoughContext>) {
    return {};
}

}
