/*
 * Sets up the two overlays for a missing die: the simple one just passes its values to the base
 * class, while the magic one has a button that leads to the shop.
 */
#include "screens/dice/not_enough_dice_overlays.h"

#include "common/tabs_service.h"
#include "model/ads.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughSimpleDiceOverlay)
BEHAVIOUR(NotEnoughMagicDiceOverlay)

using namespace Models;

NotEnoughSimpleDiceOverlay::NotEnoughSimpleDiceOverlay()
    : NotEnoughSupplyOverlay("dices", CollectableType::SimpleDice, std::make_shared<const Services::DiceReward>()) {}

void NotEnoughMagicDiceOverlay::OnInjectComplete() {
    _shopButton->ClickListener().Subscribe(*this, &NotEnoughMagicDiceOverlay::OnShopButtonClick);
}

Engine::Task<> NotEnoughMagicDiceOverlay::OnShopButtonClick() {
    // Awaited first, so the tab changes after this overlay has closed.
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::MagicDice});
}

}
