/*
 * Fills the panel that stands between two workouts: the time left, the price of the workout and
 * two offers that shorten the wait. A full render draws all of it, while Refresh repeats the parts
 * that move with the clock and leaves the ads count alone. The view spends nothing; it passes taps
 * on to its owner through two subjects, and an ads tap gets through only while views are left for
 * it.
 */
#include "screens/roulette/roulette_lock_view.h"

#include <algorithm>

#include "common/amount_color.h"
#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/ads.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "model/values.h"
#include "services/analytics/virtual_ads_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteLockView)

using namespace Models;

void RouletteLockView::OnInjectComplete() {
    _adsButton->ClickListener().Subscribe(*this, &RouletteLockView::OnAdsClick);
    _hardButton->ClickListener().Subscribe(*this, [this] { _onHardClickSubject.Emit(); });
}

void RouletteLockView::OnDisable() {
    // Who comes back finds a button that works.
    if (_hintTimer.IsActive()) HideNoAdsHint();
}

Engine::Task<> RouletteLockView::RenderAsync(Engine::Duration timeLeft) {
    Refresh(timeLeft);
    return RenderAdsAsync();
}

// A free spin or a price below 1 puts the word for free in place of the number and hides the icon,
// so with FreeSpinCount 2 and a price of 5 no number appears. A player without a roulette index
// counts as having no free spins.
Engine::Task<> RouletteLockView::RenderPriceAsync() {
    const Shared<RouletteIndex> index = PlayerOf(Context().User())->RouletteIndex;
    const int price = (co_await _rouletteService->SpinCostAsync()).Safe(CollectableType::SimpleDumbbell);
    const bool isFree = price < 1 || (index && index->FreeSpinCount > 0);
    const bool isEnough = co_await _rouletteService->HasEnoughAsync();
    _dumbbellIcon->SetActive(!isFree);
    _priceText->SetText(isFree ? Context().Localization().GetString("free") : std::to_string(price));
    _priceText->SetColor(AmountColor(isEnough));
    _priceGround->SetColor(isEnough ? _enoughGround : _missingGround);
}

// The clamp keeps the shown time from running below zero, while RenderHard gets the raw value.
// RenderPriceAsync is started but not awaited, so the price may appear after this method has
// returned.
void RouletteLockView::Refresh(Engine::Duration timeLeft) {
    _timeText->SetText(_timeService->DefaultFormat(std::max(timeLeft, Engine::Duration())));
    RenderHard(timeLeft);
    Engine::Start(RenderPriceAsync());
}

Engine::Task<int> RouletteLockView::CountAdsLeftAsync() {
    const Shared<Properties> player = co_await _virtualAdsService->RefreshAdsIndicesAsync();
    const auto watched = AdsIndexExtensions::OfType(player->AdsIndices, AdsIndexType::Roulette).size();
    // With 5 views allowed and 7 recorded the result is 0, not -2. RenderAdsAsync relies on that:
    // it tests for above 0 and for exactly 0, so a negative count would hide both layouts.
    co_return std::max(0, int(ParamsOf(Context().Params())->Values->Default->RouletteAdsCount) - int(watched));
}

Engine::Task<> RouletteLockView::RenderAdsAsync() {
    const int left = co_await CountAdsLeftAsync();
    const BaseValuesWrapper& values = *ParamsOf(Context().Params())->Values->Default;
    _adsEnabledLayout->SetActive(left > 0);
    _adsDisabledLayout->SetActive(left == 0);
    _adsCountText->SetText(Engine::Format("{0}/{1}", left, values.RouletteAdsCount));
    _adsTitleText->SetText(
        Engine::Format("-{0} {1}", values.AdsSpeedUpSeconds / 60, Context().Localization().GetString("minutes")));
}

void RouletteLockView::RenderHard(Engine::Duration timeLeft) {
    const int price = ValuesExtensions::HardByDuration(*ParamsOf(Context().Params())->Values->Default, timeLeft);
    const bool isFree = price < 1;
    const bool isEnough = isFree || PlayerOf(Context().User())->Collectables.Enough({{CollectableType::Hard, price}});
    _hardValueText->SetText(isFree ? Context().Localization().GetString("free") : std::to_string(price));
    _hardValueText->SetColor(AmountColor(isEnough));
    _hardButton->SetBounce(isFree);
    _hardIconLayout->SetActive(!isFree);
}

Engine::Task<> RouletteLockView::OnAdsClick() {
    // Counts again at the tap, since the count on screen dates from the last full render.
    if (co_await CountAdsLeftAsync() > 0)
        _onAdsClickSubject.Emit();
    else
        ShowNoAdsHint();
}

void RouletteLockView::ShowNoAdsHint() {
    _adsHintView->Render(Context().Localization().GetString("no_ads_notice"));
    _adsButton->SetInteractable(false);
    _hintTimer = Engine::After(NoAdsHintTime, [this] { HideNoAdsHint(); }).Until(*this);
}

void RouletteLockView::HideNoAdsHint() {
    _hintTimer.Clear();
    _adsHintView->Hide();
    _adsButton->SetInteractable(true);
}

}
