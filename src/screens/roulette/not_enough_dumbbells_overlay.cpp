/*
 * Offers ways to earn dumbbells: the dice game while its event is active, and a race. Both click
 * handlers take the same latch, announce the choice, close this overlay and only then go to the
 * new place.
 */
#include "screens/roulette/not_enough_dumbbells_overlay.h"

#include "common/tabs_service.h"
#include "framework/localization_service.h"
#include "model/dice.h"
#include "screens/dice/dice_game_overlay.h"
#include "services/events/events_service.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughDumbbellsOverlay)

using namespace Models;

void NotEnoughDumbbellsOverlay::OnInjectComplete() {
    _diceButton->ClickListener().Subscribe(*this, &NotEnoughDumbbellsOverlay::OnDiceButtonClick);
    _raceButton->ClickListener().Subscribe(*this, &NotEnoughDumbbellsOverlay::OnRaceButtonClick);
}

Engine::Task<> NotEnoughDumbbellsOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const bool hasDice = co_await _eventsService->HasDiceEventActive();
    _notesText->SetText(texts.GetString(hasDice ? "not_enough.dumbbells.notes" : "not_enough.dumbbells.notes.races"));
    // The same answer picks the note and shows or hides the button, so the text doesn't mention
    // dice without offering them.
    _diceButton->SetActive(hasDice);
}

Engine::Task<> NotEnoughDumbbellsOverlay::OnDiceButtonClick() {
    // While one handler holds its turn, a click on either button ends here, so the player isn't
    // sent to two places.
    const auto turn = _leaving.Take();
    if (!turn) co_return;
    _onActionSubject.Emit();
    co_await CloseAsync();
    co_await Context().Ui().OpenOverlayAsync<DiceGameOverlay>(
        Share(DiceGameContext{.SourceType = DiceOpenSourceType::Roulette}));
}

Engine::Task<> NotEnoughDumbbellsOverlay::OnRaceButtonClick() {
    const auto turn = _leaving.Take();
    if (!turn) co_return;
    _onActionSubject.Emit();
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Hub});
    // Looked up after the Hub tab is selected. Without a play button the player simply stays on
    // that tab.
    if (const Engine::Ref<Engine::Button> play = _tabsService->FindPlayButton()) play->Click();
}

}
