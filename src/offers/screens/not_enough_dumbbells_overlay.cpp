/*
 * Closes the overlay on a click of its close button, which must be set by the time injection
 * completes.
 */
#include "offers/screens/not_enough_dumbbells_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughDumbbellsOverlay)

void NotEnoughDumbbellsOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> NotEnoughDumbbellsOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
