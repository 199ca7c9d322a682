#include "offers/screens/not_enough_tickets_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughTicketsOverlay)

void NotEnoughTicketsOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> NotEnoughTicketsOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    return {};
}

}
