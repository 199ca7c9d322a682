#include "roulette/screens/roulette_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteInfoOverlay)

void RouletteInfoOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> RouletteInfoOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
