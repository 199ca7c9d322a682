/*
 * An overlay that closes on its button and ignores the unit it's asked to render.
 */
#include "hunts/screens/hunt_idol_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntIdolOverlay)

void HuntIdolOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> HuntIdolOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
