/*
 * Closes by its button; there is nothing to render, so the argument goes unused.
 */
#include "boxes/screens/box_limit_reached_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxLimitReachedOverlay)

void BoxLimitReachedOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> BoxLimitReachedOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
