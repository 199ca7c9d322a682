/*
 * Once injection is complete, a click on the close button closes the overlay through CloseAsync.
 */
#include "events/screens/event_info_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(EventInfoOverlay)

void EventInfoOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> EventInfoOverlay::RenderAsync(Models::Shared<Models::EventSocket>) {
    return {};
}

}
