/*
 * Offers a player without tickets two ways on: the shop, or an advertisement that pays one ticket.
 * Rendering fills the texts and creates the ad placement, which the ad click needs later. Both
 * click handlers share the busy flag, so while one of them runs a further click on either button
 * does nothing.
 */
#include "offers/screens/not_enough_tickets_overlay.h"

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

BEHAVIOUR(NotEnoughTicketsOverlay)

using namespace Models;

void NotEnoughTicketsOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
    _shopButton->ClickListener().Subscribe(*this, &NotEnoughTicketsOverlay::OnShopButtonClick);
    _adsButton->ClickListener().Subscribe(*this, &NotEnoughTicketsOverlay::OnAdClick);
}

// Nothing is awaited here, so the texts and the placement are in place when the call returns. Each
// render makes a new placement and reports the offer to analytics again.
Engine::Task<> NotEnoughTicketsOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("not_enough.tickets.title"));
    _notesText->SetText(texts.GetString("not_enough.tickets.notes"));
    _shopButtonText->SetText(texts.GetString("go_to_shop"));
    _noAdsNoticeText->SetText(texts.GetString("no_ads_notice"));
    _adsGetText->SetText(Engine::ToUpper(texts.GetString("get")));
    _adsButtonText->SetText(Engine::ToUpper(texts.GetString("ad")));
    _adPlacement = std::make_shared<const Services::TicketReward>();
    Context().Analytics().Event(Services::RewardedOffer(*_adPlacement));
    return {};
}

// The overlay closes first, then the shop tab is selected at tickets, and the stream tells of it
// last, when the player is already there.
Engine::Task<> NotEnoughTicketsOverlay::OnShopButtonClick() {
    // The exchange tests and sets the flag in one go. The guard comes after it, so a refused click
    // can't clear the flag of the one still running.
    if (std::exchange(_isBusy, true)) co_return;
    const Engine::ScopeGuard done([this] { _isBusy = false; });
    co_await CloseAsync();
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = CollectableType::Tickets});
    _onGoToShopSubject.Emit();
}

Engine::Task<> NotEnoughTicketsOverlay::OnAdClick() {
    // The placement is tested first: a click before the first render returns without setting the
    // flag, which no guard would clear.
    if (!_adPlacement || std::exchange(_isBusy, true)) co_return;
    const Engine::ScopeGuard done([this] { _isBusy = false; });
    // Without an advertisement the overlay stays open under the hint, so the shop remains within
    // reach.
    if (!Context().Ads().Available(*_adPlacement))
        co_return ShowNoAdsHint(_adsButton->ActionButton(), *_noAdsHintLayout);
    // False means no ticket and no event, but the overlay closes all the same.
    if (co_await Context().Ads().RewardedAsync(_adPlacement)) {
        co_await ApplyAdReward();
        _onUseAdsSubject.Emit();
    }
    co_await CloseAsync();
}

Engine::Task<> NotEnoughTicketsOverlay::ApplyAdReward() {
    const Shared<Properties> player = PlayerOf(Context().User());
    const Collectable ticket{CollectableType::Tickets, 1};
    // The profile is updated before the collectables service and analytics hear of the ticket, so
    // neither is told of a gain that isn't stored yet.
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase({ticket})).Build());
    co_await _collectablesService->AppendAsync({ticket});
    Context().Analytics().Event(Services::ResourceReceived(ticket, Services::ResourceSourceType::AdReward));
}

}
