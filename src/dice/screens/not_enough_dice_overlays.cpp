#include "dice/screens/not_enough_dice_overlays.h"

#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "hub/collectables_service.h"
#include "hub/tabs_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/player.h"
#include "model/properties.h"
#include "offers/screens/no_ads_hint.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughSimpleDiceOverlay)
BEHAVIOUR(NotEnoughMagicDiceOverlay)

using namespace Models;

void NotEnoughSimpleDiceOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
    _shopButton->ClickListener().Subscribe(*this, &NotEnoughSimpleDiceOverlay::OnShopButtonClick);
    _adsButton->ClickListener().Subscribe(*this, &NotEnoughSimpleDiceOverlay::OnAdClick);
}

Engine::Task<> NotEnoughSimpleDiceOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("not_enough.dices.title"));
    _notesText->SetText(texts.GetString("not_enough.dices.notes"));
    _shopButtonText->SetText(texts.GetString("go_to_shop"));
    _noAdsNoticeText->SetText(texts.GetString("no_ads_notice"));
    _adsGetText->SetText(Engine::ToUpper(texts.GetString("get")));
    _adsButtonText->SetText(Engine::ToUpper(texts.GetString("ad")));
    _adPlacement = std::make_shared<const Services::DiceReward>();
    Context().Analytics().Event(Services::RewardedOffer(*_adPlacement));
    return {};
}

Engine::Task<> NotEnoughSimpleDiceOverlay::OnShopButtonClick() {
    if (std::exchange(_isBusy, true)) co_return;
    const Engine::ScopeGuard done([this] { _isBusy = false; });
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::SimpleDice});
    _onGoToShopSubject.Emit();
}

Engine::Task<> NotEnoughSimpleDiceOverlay::OnAdClick() {
    if (!_adPlacement || std::exchange(_isBusy, true)) co_return;
    const Engine::ScopeGuard done([this] { _isBusy = false; });
    if (!Context().Ads().Available(*_adPlacement))
        co_return ShowNoAdsHint(_adsButton->ActionButton(), *_noAdsHintLayout);
    if (co_await Context().Ads().RewardedAsync(_adPlacement)) co_await ApplyAdReward();
    co_await CloseAsync();
}

Engine::Task<> NotEnoughSimpleDiceOverlay::ApplyAdReward() {
    const Shared<Properties> player = PlayerOf(Context().User());
    const Collectable die{CollectableType::SimpleDice, 1};
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase({die})).Build());
    co_await _collectablesService->AppendAsync({die});
    Context().Analytics().Event(Services::ResourceReceived(die, Services::ResourceSourceType::AdReward));
}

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
