/*
 * Draws one of three states from a socket: null means that the slots are full, a socket with a box
 * shows that box, and one without a box shows the steps made towards it. Render switches the
 * panels at once, while the two async methods may finish later.
 */
#include "screens/parts/box_reward_cell_behaviour.h"

#include "framework/localization_service.h"
#include "model/box.h"
#include "services/boxes/boxes_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxRewardCellBehaviour)

void BoxRewardCellBehaviour::Render(Models::Shared<Models::BoxSocket> socket) {
    BaseRewardCellBehaviour::Render(socket);
    _stepsPanel->SetActive(socket && !socket->Box);
    _alertObject->SetActive(!socket);
    _amountText->Object().SetActive(!socket || socket->Box);
    if (!socket)
        RenderAlert();
    else if (socket->Box)
        Engine::Start(RenderComplete(socket->Box));
    else
        Engine::Start(RenderInProgress());
}

void BoxRewardCellBehaviour::RenderAlert() {
    _iconImage->SetSprite(_slotsFullSprite);
    _amountText->SetText(Context().Localization().GetString("slots_full"));
}

Engine::Task<> BoxRewardCellBehaviour::RenderInProgress() {
    _iconImage->SetSprite(_unknownBoxSprite);
    // With three indicators and one race to go, done is 2: the tests see 2, 1 and 0, so the first
    // two light up.
    int done = int(_completedStepIndicators.size()) - co_await _boxesService->RacesUntilBoxAsync();
    for (Engine::SceneObject* indicator : _completedStepIndicators)
        indicator->SetActive(done-- > 0);
}

Engine::Task<> BoxRewardCellBehaviour::RenderComplete(Models::Shared<Models::Box> box) {
    _amountText->SetText(Context().Localization().GetString("new_chest"));
    _iconImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
}

}
