/*
 * Connects the close button to CloseAsync once, at injection, for the life of the overlay.
 */
#include "roulette/screens/roulette_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteOverlay)

void RouletteOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> RouletteOverlay::RenderAsync(Models::Shared<Models::RouletteContext>) {
    return {};
}

}
