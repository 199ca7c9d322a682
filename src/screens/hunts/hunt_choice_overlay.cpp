/*
 * Draws one choice between box rewards with its counter, and passes the player's pick on to its
 * own listeners.
 */
#include "screens/hunts/hunt_choice_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntChoiceOverlay)

using namespace Models;

void HuntChoiceOverlay::OnInjectComplete() {
    _boxChoiceView->ClickListener().Subscribe(
        *this, [this](const Shared<BoxRewardStepResult>& choice) { _onClickSubject.Emit(choice); });
}

Engine::Task<> HuntChoiceOverlay::RenderAsync(Shared<ChoiceContext> args) {
    // HuntOverlay opens it without a context and renders the first choice afterwards.
    if (!args) co_return;
    _stepLeftText->SetText(std::to_string(args->Index));
    _boxChoiceView->Object().SetActive(true);
    co_await _boxChoiceView->RenderAsync(args);
}

}
