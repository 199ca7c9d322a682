/*
 * Draws one of three states from a single socket pointer: null means an alert, a socket with a box
 * a finished reward, and a socket without one progress by steps. Render first switches the panels,
 * then hands over to the method that fills them.
 */
#include "race_screens/results/box_reward_cell_behaviour.h"

#include "framework/localization_service.h"
#include "model/box.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxRewardCellBehaviour)

void BoxRewardCellBehaviour::Render(Models::Shared<Models::BoxSocket> socket) {
    BaseRewardCellBehaviour::Render(socket);
    _stepsPanel->SetActive(socket && !socket->Box);
    _alertObject->SetActive(!socket);
    // Hidden during progress, because RenderInProgress writes no text and an old one would stay
    // visible.
    _amountText->Object().SetActive(!socket || socket->Box);
    if (!socket)
        RenderAlert();
    else if (socket->Box)
        Engine::Start(RenderComplete(socket->Box));
    else
        RenderInProgress(socket->StreakIndex);
}

void BoxRewardCellBehaviour::RenderAlert() {
    _iconImage->SetSprite(_slotsFullSprite);
    _amountText->SetText(Context().Localization().GetString("slots_full"));
}

void BoxRewardCellBehaviour::RenderInProgress(int steps) {
    _iconImage->SetSprite(_unknownBoxSprite);
    // Counts down over the indicators in order: with 2 steps and three indicators, the first two
    // light up and the third goes dark.
    for (Engine::SceneObject* indicator : _completedStepIndicators)
        indicator->SetActive(steps-- > 0);
}

Engine::Task<> BoxRewardCellBehaviour::RenderComplete(Models::Shared<Models::Box> box) {
    _amountText->SetText(Context().Localization().GetString("new_chest"));
    // The caption is already set while the icon loads.
    _iconImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
}

}
