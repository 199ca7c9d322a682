#include "dice/screens/not_enough_dice_overlays.h"

#include "common/tabs_service.h"
#include "framework/localization_service.h"
#include "model/ads.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughSimpleDiceOverlay)
BEHAVIOUR(NotEnoughMagicDiceOverlay)

using namespace Models;

NotEnoughSimpleDiceOverlay::NotEnoughSimpleDiceOverlay()
    : NotEnoughSupplyOverlay("dices", CollectableType::SimpleDice, std::make_shared<const Services::DiceReward>()) {}

void NotEnoughMagicDiceOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
    _shopButton->ClickListener().Subscribe(*this, &NotEnoughMagicDiceOverlay::OnShopButtonClick);
}

Engine::Task<> NotEnoughMagicDiceOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("not_enough.magicDice.title"));
    _notesText->SetText(texts.GetString("not_enough.magicDice.notes"));
    _shopButtonText->SetText(texts.GetString("go_to_shop"));
    return {};
}

Engine::Task<> NotEnoughMagicDiceOverlay::OnShopButtonClick() {
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::MagicDice});
}

}
