#include "garage/screens/pilot_upgrade_result_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotUpgradeResultOverlay)

void PilotUpgradeResultOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> PilotUpgradeResultOverlay::RenderAsync(Models::Shared<Models::PilotUpgradeResultContext>) {
    return {};
}

}
