/*
 * An overlay that closes on its button; rendering is done at once without waiting.
 */
#include "hunts/screens/hunt_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntOverlay)

void HuntOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> HuntOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
