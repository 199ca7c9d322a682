/*
 * Subscribes the close button once, at injection; the handler returns the task of CloseAsync to
 * the subscription.
 */
#include "race_screens/preview/race_preview_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePreviewOverlay)

void RacePreviewOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> RacePreviewOverlay::RenderAsync(Models::Shared<Models::RacePreviewResultContext>) {
    return {};
}

}
