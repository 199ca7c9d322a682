/*
 * Runs the hub page: injection sets up the texts and subscriptions, and each activation starts the
 * page's rendering. User updates decide whether the dice button is shown.
 */
#include "hub/screens/hub_behaviour.h"

#include "dice/screens/dice_game_overlay.h"
#include "events/events_service.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "hub/tabs_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HubBehaviour)

using namespace Engine;
using namespace Models;

// Defined here, where the headers of the injected services are included; the class's own header
// only declares them.
HubBehaviour::HubBehaviour() = default;
HubBehaviour::~HubBehaviour() = default;

void HubBehaviour::OnInjectComplete() {
    _raceButtonText->SetText(Context().Localization().GetString("race"));
    _diceGameButtonView->ClickListener().Subscribe(*this, &HubBehaviour::OnDiceClick);
    Context().User().UpdateListener().Subscribe(*this, [this] { return RefreshButtons(); });
}

void HubBehaviour::SetActive(TabOptions args) {
    LayoutBehaviour::SetActive(args);
    // When this refuses, nothing below is loaded or drawn.
    if (!TrySetActive(args)) return;
    // SetActive can't await, so both tasks are started and neither waits for the other to finish.
    Start(_tabsService->ShowAsync());
    Start(RenderAsync(args.Alert));
}

Task<> HubBehaviour::RenderAsync(bool isAlert) {
    _boxSocketsListView->Render();
    _boxSocketsListView->RenderSocketsLightAnim();
    co_await _metascoreView->RenderAsync();
    // Comes after the awaited score, so the alert is not drawn before that has finished.
    if (isAlert) _timerAlertView->Render();
}

Task<> HubBehaviour::RefreshButtons() {
    _diceGameButtonView->Object().SetActive(co_await _eventsService->HasDiceEventActive());
}

Task<> HubBehaviour::OnDiceClick() {
    co_await Context().Ui().OpenOverlayAsync<DiceGameOverlay>(
        Share(DiceGameContext{.SourceType = DiceOpenSourceType::Main}));
}

}
