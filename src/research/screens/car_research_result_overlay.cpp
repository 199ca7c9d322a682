/*
 * Ties the close button to CloseAsync at injection, so one click anywhere on that button ends the
 * overlay.
 */
#include "research/screens/car_research_result_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(CarResearchResultOverlay)

void CarResearchResultOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> CarResearchResultOverlay::RenderAsync(Models::Shared<Models::CarResearchResultContext>) {
    return {};
}

}
