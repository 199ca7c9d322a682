/*
 * Makes up for missing coins, either by trading gems for the whole shortfall or by paying a fixed
 * reward for an advertisement. Rendering works out both amounts and keeps them in fields that the
 * two tap handlers read later, so RenderAsync has to come first. Each handler stores the new
 * balance before it calls the collectables service, emits to its listeners and reports to
 * analytics.
 */
#include "screens/buying/not_enough_soft_overlay.h"

#include <cmath>
#include "base/audio_track_service.h"

#include "common/amount_color.h"
#include "common/collectables_service.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/buying/buy_product.h"
#include "screens/buying/no_ads_hint.h"

namespace Tavren::Ui {

BEHAVIOUR(NotEnoughSoftOverlay)

using Engine::Color;
using namespace Models;

void NotEnoughSoftOverlay::OnInjectComplete() {
    _buyButton->ClickListener().Subscribe(*this, &NotEnoughSoftOverlay::OnActionClick);
    _adsButton->ClickListener().Subscribe(*this, &NotEnoughSoftOverlay::OnAdClick);
}

Engine::Task<> NotEnoughSoftOverlay::RenderAsync(Shared<NotEnoughContext> args) {
    const BaseValuesWrapper& values = *ParamsOf(Context().Params())->Values->Default;
    const Lumo::ILocalizationService& texts = Context().Localization();
    _lastRenderArgs = args;
    _adPlacement = std::make_shared<const Services::NotEnoughSoftReward>();
    _adSoftReward = values.BaseAdsSoftValue;
    // The amount is divided by the rate, so the rate counts coins per gem: at 100, a shortfall of
    // 250 is 2.5 and costs 3 gems.
    _requiredHard = int(std::round(float(args->MissingAmount) / values.HardValuePerSoftValue));

    _needText->SetText(Engine::Format(texts.GetString("need"), args->MissingAmount));
    _adsValueText->SetText(std::to_string(_adSoftReward));

    // Only colours the price; the button stays open to taps, and OnActionClick checks the balance
    // again.
    const bool isEnough = PlayerOf(Context().User())->Collectables.Enough({{CollectableType::Hard, _requiredHard}});
    _buyButtonText->SetText(std::to_string(_requiredHard));
    _buyButtonText->SetColor(AmountColor(isEnough));
    _buyPrice->SetColor(isEnough ? _enoughGround : _missingGround);
    Context().Analytics().Event(Services::RewardedOffer(*_adPlacement));
    return {};
}

// ---- For gems

Engine::Task<> NotEnoughSoftOverlay::OnActionClick() {
    if (!_lastRenderArgs) co_return;
    // The latch is shared with OnAdClick, so the two can't change the balance at the same time.
    const auto turn = _busy.Take();
    if (!turn) co_return;
    if (!co_await HasGemsAsync(Context(), _requiredHard, GemsPrompt::Notice, &*_audioTrackService)) co_return;
    // Read after the wait above, since the update is built from this record and an older one could
    // bring back a former balance.
    const Shared<Properties> player = PlayerOf(Context().User());
    const Collectable price{CollectableType::Hard, _requiredHard};
    const Collectable reward{CollectableType::Soft, _lastRenderArgs->MissingAmount};
    // Gems and coins change in one update, so no stored record has the price gone and the reward
    // absent.
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Decrease({price}).Increase({reward})).Build());
    _onActionClickSubject.Emit();
    co_await CloseAsync();
    Context().Analytics().Event(Services::ResourceSpent(price, Services::ResourceSinkType::NotEnough));
    Context().Analytics().Event(Services::ResourceReceived(reward, Services::ResourceSourceType::NotEnough));
    const Engine::Task<> spent = _collectablesService->SubtractAsync({price});
    // What they were missing for may have taken them already, and covers the counters.
    if (PlayerOf(Context().User())->Collectables.Enough({reward})) co_await _collectablesService->AppendAsync({reward});
    co_await spent;
}

// ---- For an advertisement

Engine::Task<> NotEnoughSoftOverlay::OnAdClick() {
    if (!_adPlacement) co_return;
    const auto turn = _busy.Take();
    if (!turn) co_return;
    // Without an advertisement the overlay stays open, and gems remain a way out.
    if (!Context().Ads().Available(*_adPlacement))
        co_return ShowNoAdsHint(_adsButton->ActionButton(), *_noAdsHintLayout);
    // A false answer pays nothing, yet the overlay closes all the same.
    if (co_await Context().Ads().RewardedAsync(_adPlacement)) co_await ApplyAdReward();
    co_await CloseAsync();
}

Engine::Task<> NotEnoughSoftOverlay::ApplyAdReward() {
    const Shared<Properties> player = PlayerOf(Context().User());
    const Collectable reward{CollectableType::Soft, _adSoftReward};
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase({reward})).Build());
    // The reward is already stored here, so it doesn't hang on how long the advertisement takes to
    // close.
    co_await Context().Ads().ClosedAsync();
    co_await _collectablesService->AppendAsync({reward});
    _onAdRewardReceivedSubject.Emit();
    Context().Analytics().Event(Services::ResourceReceived(reward, Services::ResourceSourceType::AdReward));
}

}
