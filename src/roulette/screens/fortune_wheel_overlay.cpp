/*
 * Closes the wheel and then reports how the player goes on: to the events tab.
 */
#include "roulette/screens/fortune_wheel_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(FortuneWheelOverlay)

void FortuneWheelOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, &FortuneWheelOverlay::OnCloseClick);
}

Engine::Task<> FortuneWheelOverlay::OnCloseClick() {
    // Disabled before the wait, so a second click can't close and report twice.
    _closeButton->SetInteractable(false);
    co_await CloseAsync();
    _onContinueSubject.Emit({false, Models::TabType::Events});
}

Engine::Task<> FortuneWheelOverlay::RenderAsync(Models::Shared<Models::RaceRewardsContext>) {
    return {};
}

}
