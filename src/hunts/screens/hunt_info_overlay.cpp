#include "hunts/screens/hunt_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntInfoOverlay)

void HuntInfoOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> HuntInfoOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
