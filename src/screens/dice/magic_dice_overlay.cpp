/*
 * Lets the player pick the number of a magic die, or leads to the shop when the count is zero.
 * Both ways out go through the _closing latch, wait for CloseAsync and then act, one by emitting
 * the number and the other by selecting the shop tab.
 */
#include "screens/dice/magic_dice_overlay.h"

#include "common/ln_extensions.h"
#include "common/tabs_service.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/player.h"
#include "model/properties.h"

namespace Tavren::Ui {

BEHAVIOUR(MagicDiceOverlay)

using namespace Models;

void MagicDiceOverlay::OnInjectComplete() {
    _shopButton->ClickListener().Subscribe(*this, &MagicDiceOverlay::OnShopButtonClick);
    // The index decides the number: button 0 picks 1, so the list has to be in the order of the
    // numbers.
    for (std::size_t i = 0; i < _numberButtons.size(); ++i)
        _numberButtons[i]->ClickListener().Subscribe(*this, [this, i] { return OnSelectNumber(int(i) + 1); });
}

Engine::Task<> MagicDiceOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(Services::LnExtensions::CollectableTitle(texts, CollectableType::MagicDice));
    const int count = PlayerOf(Context().User())->Collectables.Safe(CollectableType::MagicDice);
    _dicesAmountText->SetText(Engine::Format("x{0}", count));
    _lockedLayout->SetActive(count == 0);
    _shopButtonLayout->SetActive(count == 0);
    _infoText->Object().SetActive(count > 0);
    for (Engine::Button* button : _numberButtons)
        button->SetInteractable(count > 0);
    return {};
}

Engine::Task<> MagicDiceOverlay::OnSelectNumber(int number) {
    // A tap that comes while the overlay is already closing ends here, so a choice is not emitted
    // twice.
    if (!_closing.Begin()) co_return;
    co_await CloseAsync();
    _selectSubject.Emit(number);
}

Engine::Task<> MagicDiceOverlay::OnShopButtonClick() {
    if (!_closing.Begin()) co_return;
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::MagicDice});
}

}
