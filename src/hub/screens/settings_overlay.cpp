/*
 * Closes the settings when their close button is tapped; the subscription is tied to the overlay
 * itself.
 */
#include "hub/screens/settings_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(SettingsOverlay)

void SettingsOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> SettingsOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
