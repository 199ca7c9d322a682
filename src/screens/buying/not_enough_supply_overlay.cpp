/*
 * Offers two ways to get a supply that has run out: the shop tab for it, or one piece of it for an
 * advertisement. A derived class settles the texts, the kind and the placement through the
 * constructor, and nothing in the render arguments changes them. Both handlers share a latch, so a
 * second tap is dropped while the first is at work.
 */
#include "screens/buying/not_enough_supply_overlay.h"

#include "common/collectables_service.h"
#include "common/tabs_service.h"
#include "framework/localization_service.h"
#include "model/analytics_events.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/buying/no_ads_hint.h"

namespace Tavren::Ui {

using namespace Models;

// The placement must not be null, as rendering dereferences it for analytics.
NotEnoughSupplyOverlay::NotEnoughSupplyOverlay(std::string key, CollectableType type, Lumo::AdPlacementPtr placement)
    : _key(std::move(key)), _type(type), _adPlacement(std::move(placement)) {}

void NotEnoughSupplyOverlay::OnInjectComplete() {
    _shopButton->ClickListener().Subscribe(*this, &NotEnoughSupplyOverlay::OnShopButtonClick);
    _adsButton->ClickListener().Subscribe(*this, &NotEnoughSupplyOverlay::OnAdClick);
}

Engine::Task<> NotEnoughSupplyOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    // The key "tickets" gives "not_enough.tickets.title".
    _titleText->SetText(texts.GetString("not_enough." + _key + ".title"));
    _notesText->SetText(texts.GetString("not_enough." + _key + ".notes"));
    Context().Analytics().Event(Services::RewardedOffer(*_adPlacement));
    return {};
}

Engine::Task<> NotEnoughSupplyOverlay::OnShopButtonClick() {
    const auto turn = _busy.Take();
    if (!turn) co_return;
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = _type});
    // Emitted last, when the overlay is closed and the tab has been selected.
    _onGoToShopSubject.Emit();
}

Engine::Task<> NotEnoughSupplyOverlay::OnAdClick() {
    const auto turn = _busy.Take();
    if (!turn) co_return;
    if (!Context().Ads().Available(*_adPlacement))
        co_return ShowNoAdsHint(_adsButton->ActionButton(), *_noAdsHintLayout);
    if (co_await Context().Ads().RewardedAsync(_adPlacement)) {
        co_await ApplyAdReward();
        _onUseAdsSubject.Emit();
    }
    // Reached with or without a reward; when there was no advertisement to show, the overlay stays
    // open.
    co_await CloseAsync();
}

Engine::Task<> NotEnoughSupplyOverlay::ApplyAdReward() {
    const Shared<Properties> player = PlayerOf(Context().User());
    const Collectable one{_type, 1};
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase({one})).Build());
    co_await Context().Ads().ClosedAsync();
    co_await _collectablesService->AppendAsync({one});
    Context().Analytics().Event(Services::ResourceReceived(one, Services::ResourceSourceType::AdReward));
}

}
