/*
 * Explains the hunt and offers the dice game while a dice event is active.
 */
#include "screens/hunts/hunt_info_overlay.h"

#include "framework/utils/game_object_extensions.h"
#include "screens/dice/dice_game_overlay.h"
#include "services/events/events_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntInfoOverlay)

using namespace Models;

void HuntInfoOverlay::OnInjectComplete() {
    _diceGameButtonView->ClickListener().Subscribe(*this, &HuntInfoOverlay::OnDiceButtonClick);
}

Engine::Task<> HuntInfoOverlay::RenderAsync(Shared<UnitRef>) {
    Utils::GameObjectExtensions::LoopBounce(_closeText);
    // Asked again at each render, so the panel follows the event's state.
    _luckyRidePanel->SetActive(co_await _eventsService->HasDiceEventActive());
}

Engine::Task<> HuntInfoOverlay::OnDiceButtonClick() {
    const auto board = co_await Context().Ui().OpenOverlayAsync<DiceGameOverlay>(
        Share(DiceGameContext{.SourceType = DiceOpenSourceType::Hunt}));
    // Closing the dice board closes this overlay too, which in turn makes HuntOverlay refresh if
    // it opened it.
    board->CloseListener().Subscribe(*this, [this] { return CloseAsync(); });
}

}
