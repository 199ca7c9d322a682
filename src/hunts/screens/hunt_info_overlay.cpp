/*
 * Explains the hunt in three steps and, while a dice event is active, offers a way into the dice
 * game; texts and clicks are set up once at injection, the offer is checked at each render.
 */
#include "hunts/screens/hunt_info_overlay.h"

#include "dice/screens/dice_game_overlay.h"
#include "engine/core/text.h"
#include "events/events_service.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntInfoOverlay)

using namespace Models;

void HuntInfoOverlay::OnInjectComplete() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("hunt_info.title"));
    _closeText->SetText(texts.GetString("tap_to_close"));
    _step1Text->SetText(texts.GetString("hunt_info.step1"));
    _step2Text->SetText(texts.GetString("hunt_info.step2"));
    _step3Text->SetText(texts.GetString("hunt_info.step3"));
    _goText->SetText(Engine::ToUpper(texts.GetString("go")));
    _luckyRideNotesText->SetText(texts.GetString("try_lucky_ride"));
    _closeButton->ClickListener().Subscribe(*this, &HuntInfoOverlay::OnCloseClickHandler);
    _diceGameButtonView->ClickListener().Subscribe(*this, &HuntInfoOverlay::OnDiceButtonClick);
}

Engine::Task<> HuntInfoOverlay::RenderAsync(Shared<UnitRef>) {
    Utils::GameObjectExtensions::LoopBounce(_closeText);
    // The panel keeps its former state until the events service has answered.
    _luckyRidePanel->SetActive(co_await _eventsService->HasDiceEventActive());
}

Engine::Task<> HuntInfoOverlay::OnDiceButtonClick() {
    const auto board = co_await Context().Ui().OpenOverlayAsync<DiceGameOverlay>(
        Share(DiceGameContext{.SourceType = DiceOpenSourceType::Hunt}));
    // Closing the dice board runs the same handler as this overlay's own close button, so both
    // ways out end alike.
    board->CloseListener().Subscribe(*this, &HuntInfoOverlay::OnCloseClickHandler);
}

}
