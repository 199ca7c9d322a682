/*
 * Closes the name overlay when its close button is tapped; the subscription is tied to the overlay
 * itself.
 */
#include "hub/screens/change_name_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(ChangeNameOverlay)

void ChangeNameOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> ChangeNameOverlay::RenderAsync(Models::Shared<Models::ChangeNameOverlayContext>) {
    return {};
}

}
