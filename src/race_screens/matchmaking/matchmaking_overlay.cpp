/*
 * Listens to the close button once injection is complete, so that a click closes the overlay.
 */
#include "race_screens/matchmaking/matchmaking_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(MatchmakingOverlay)

void MatchmakingOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> MatchmakingOverlay::RenderAsync(Models::Shared<Models::MatchmakingContext>) {
    return {};
}

}
