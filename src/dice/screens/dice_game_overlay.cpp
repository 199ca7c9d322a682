#include "dice/screens/dice_game_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceGameOverlay)

void DiceGameOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> DiceGameOverlay::RenderAsync(Models::Shared<Models::DiceGameContext>) {
    return {};
}

}
