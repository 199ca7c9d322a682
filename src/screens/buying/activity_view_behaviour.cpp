/*
 * Draws the start, speed-up, finish and claim buttons of one activity and tells listeners what was
 * pressed. RenderAsync picks the layout from the activity and ends in SetState, and the state kept
 * there later decides what a press on the main button does. A loop refreshes time and price while
 * the timer is shown, and renders again when the time is over or advertisements return. Both click
 * handlers share one latch, so one press is finished before another is taken.
 */
#include "screens/buying/activity_view_behaviour.h"

#include "base/audio_track_service.h"
#include "common/amount_color.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/localization_service.h"
#include "framework/ui_service.h"
#include "model/analytics_events.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/buying/buy_product.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "services/analytics/virtual_ads_service.h"
#include "services/progress/activity_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ActivityButtonCollectableBehaviour)
BEHAVIOUR(ActivityViewBehaviour)

using namespace Models;

namespace {

// A type without a case here throws, so a new kind of activity needs its placement before it can
// be rendered as active.
Lumo::AdPlacementPtr ActivityContextPlacement(ActivityType type) {
    switch (type) {
        case ActivityType::OpenBox:
            return std::make_shared<const Services::SpeedUpBoxReward>();
        case ActivityType::None:
            return std::make_shared<const Services::DefaultReward>("ad_rewarded_default");
        default:
            throw Engine::ArgumentOutOfRangeException("type");
    }
}

// An index into _backgroundSprites, read with a bounds check in SetState, so the list needs three
// entries. Starting, claiming and lacking currency share the first.
std::size_t BackgroundIndex(ActivityViewState state) {
    switch (state) {
        case ActivityViewState::InProgress:
            return 1;
        case ActivityViewState::InProgressNoAds:
            return 2;
        default:
            return 0;
    }
}

}

void ActivityButtonCollectableBehaviour::SetValue(CollectableType type, int value, bool isEnough) {
    _currencyText->SetText(std::to_string(value));
    _currencyText->SetColor(AmountColor(isEnough));
    // At most one icon is on; a type that is neither soft nor hard shows the bare number.
    _softIcon->SetActive(type == CollectableType::Soft);
    _hardIcon->SetActive(type == CollectableType::Hard);
}

void ActivityViewBehaviour::OnInjectComplete() {
    _activityService->CompleteListener().Subscribe(*this, &ActivityViewBehaviour::OnActivityComplete);
    _forceFinishButton->ClickListener().Subscribe(*this, &ActivityViewBehaviour::OnForceFinishButtonClick);
    _mainButton->ClickListener().Subscribe(*this, &ActivityViewBehaviour::OnActionButtonClick);

    const Lumo::ILocalizationService& texts = Context().Localization();
    // Whole minutes, rounded down: 1750 seconds would be shown as 29.
    const int minutes = ParamsOf(Context().Params())->Values->Default->AdsSpeedUpSeconds / 60;
    _adsBonusText->SetText(Engine::Format("-{0} {1}", minutes, texts.GetString("minutes")));
}

void ActivityViewBehaviour::OnEnable() {
    Engine::Every(DefaultInterval, [this] { OnIntervalLoop(); }, true).Until(EnabledLife());
}

void ActivityViewBehaviour::OnDisable() {
    // Who leaves while the hint is shown finds a button that works.
    if (_noAdsHintTimer.IsActive()) HideNoAdsHint();
}

void ActivityViewBehaviour::OnFocus(bool hasFocus) {
    // Before an activity exists the loop does nothing, so a balance that changed elsewhere shows
    // only through a new render such as this one.
    if (hasFocus) RenderAgain();
}

void ActivityViewBehaviour::SetInteractable(bool isInteractable) {
    _mainButton->SetInteractable(isInteractable);
    _forceFinishButton->SetInteractable(isInteractable);
}

// ---- What it shows

void ActivityViewBehaviour::Render(ActivityViewContext args) {
    Start(RenderAsync(std::move(args)));
}

void ActivityViewBehaviour::RenderAgain() {
    if (_latestRenderContext) Start(RenderAsync(*_latestRenderContext));
}

Engine::Task<> ActivityViewBehaviour::RenderAsync(ActivityViewContext args) {
    // Numbered before anything is awaited. RenderActiveAsync compares its number with the counter
    // after its waits, so of two overlapping renders only the later one goes on to draw.
    const int render = ++_rendersCount;
    _latestRenderContext = args;
    const bool hasCost = RenderCost(args.Value);
    SetBouncing(_contentBounceAnimation && args.Activity);

    if (!args.Activity) {
        _mainButton->SetActive(true);
        _collectableLayout->SetActive(hasCost);
        _timerLayout->SetActive(false);
        _adsLayout->SetActive(false);
        _adsCounter->SetActive(false);
        _forceFinishButton->SetActive(false);
        // Asks for the whole cost at once, while RenderCost colours each part by itself.
        const bool isEnough = PlayerOf(Context().User())->Collectables.Enough(args.Value);
        SetState(isEnough ? ActivityViewState::ReadyToStart : ActivityViewState::NotEnoughCurrency);
        co_return;
    }

    const Lumo::ILocalizationService& texts = Context().Localization();
    // The full duration stands here only until the waits of an active render are over;
    // ShowTimeLeft then replaces it.
    _timerText->SetText(_timeService->DefaultFormat(args.Activity->Duration));
    _buttonText->SetText(Services::LnExtensions::ActivityTitle(texts, args.Activity->Type));
    switch (args.Activity->State) {
        case ActivityState::Active:
            co_return co_await RenderActiveAsync(render);
        case ActivityState::Completed:
            _timerText->SetText(_timeService->DefaultFormat({}));
            _buttonText->SetText(Engine::ToUpper(texts.GetString("claim")));
            // Also for players without a shop, who never saw it while the timer ran.
            _mainButton->SetActive(true);
            _mainButton->SetInteractable(true);
            _forceFinishButton->SetActive(false);
            _collectableLayout->SetActive(false);
            _timerLayout->SetActive(false);
            _adsLayout->SetActive(true);
            _adsBonus->SetActive(false);
            _adsIcon->SetActive(false);
            _adsCounter->SetActive(false);
            SetState(ActivityViewState::ReadyToComplete);
            co_return;
        default:
            throw Engine::InvalidOperationException("can't handle activity state");
    }
}

// Slots are filled by position, and those without a part, or with an amount of zero, are hidden.
// With two slots and a cost of 100 soft, the first shows 100, the second goes, and the result is
// true. An empty cost gives false, which hides the whole cost layout.
bool ActivityViewBehaviour::RenderCost(const CompositeCollectable& cost) {
    const CompositeCollectable wallet = PlayerOf(Context().User())->Collectables;
    const std::span<const Collectable> parts = cost.Collectables();
    bool isAnyShown = false;
    for (std::size_t i = 0; i < _collectableBehaviours.size(); ++i) {
        const bool isShown = i < parts.size() && parts[i].Amount > 0;
        if (isShown) _collectableBehaviours[i]->SetValue(parts[i].Type, parts[i].Amount, wallet.Enough({parts[i]}));
        _collectableBehaviours[i]->SetActive(isShown);
        isAnyShown |= isShown;
    }
    return isAnyShown;
}

Engine::Task<> ActivityViewBehaviour::RenderActiveAsync(int render) {
    // Read before the waits, because another render may replace the latest context during them.
    const Lumo::AdPlacementPtr placement = ActivityContextPlacement(_latestRenderContext->Activity->Type);
    // Players who can't buy anything yet aren't offered advertisements either.
    const bool hasShop = co_await _progressService->HasUnlockedTab(TabType::Shop);
    const Shared<Properties> player = co_await _virtualAdsService->RefreshAdsIndicesAsync();
    // A later render has said more meanwhile.
    if (render != _rendersCount || !IsAlive()) co_return;

    _mainButton->SetActive(hasShop);
    // Kept even when no advertisement can be shown now: HasAdAgain asks about this very placement
    // to find out when one is back.
    _lastRequestedPlacement = placement;
    const float allowed = ParamsOf(Context().Params())->Values->Default->ActivityAdsCount;
    const float remaining = AdsLeft(player->AdsIndices);
    _adsCounterText->SetText(Engine::Format("{0}/{1}", remaining, allowed));
    _collectableLayout->SetActive(false);
    _timerLayout->SetActive(true);
    _forceFinishButton->SetActive(true);
    ShowTimeLeft();
    // Either reason is enough: nothing to play for this placement, or the player's allowance is
    // used up.
    if (!Context().Ads().Available(*placement) || remaining <= 0.0f) {
        SetBouncing(false);
        SetState(ActivityViewState::InProgressNoAds);
        co_return;
    }
    _buttonText->SetText(Context().Localization().GetString("speed_up_ads"));
    _adsLayout->SetActive(true);
    _adsIcon->SetActive(true);
    _adsBonus->SetActive(true);
    _adsCounter->SetActive(true);
    // Reported by each render that gets this far, so rendering more often also reports more
    // offers.
    Context().Analytics().Event(Services::RewardedOffer(*placement));
    SetState(ActivityViewState::InProgress);
}

// The one place that changes the state, so background and state stay in step. OnActionButtonClick
// reads the state back to decide what a press means.
void ActivityViewBehaviour::SetState(ActivityViewState state) {
    _buttonBackgroundImage->SetSprite(_backgroundSprites->at(BackgroundIndex(state)));
    _latestStateProperty.Set(state);
}

void ActivityViewBehaviour::SetBouncing(bool isBouncing) {
    _contentAnimator->SetBool("Bounces", isBouncing);
}

void ActivityViewBehaviour::OnIntervalLoop() {
    // The timer layout is on only for an active activity whose render got past its waits. Claiming
    // turns it off, which also stops the work here.
    if (!_latestRenderContext || !_latestRenderContext->Activity || !_timerLayout->ActiveSelf()) return;
    ShowTimeLeft();
    // Its end, and advertisements that come back, change more than the time.
    if (_timeService->TimeLeft(*_latestRenderContext->Activity) < Engine::Duration() ||
        (_latestStateProperty.Value() == ActivityViewState::InProgressNoAds && HasAdAgain()))
        RenderAgain();
}

float ActivityViewBehaviour::AdsLeft(const List<AdsIndex>& watched) const {
    const float allowed = ParamsOf(Context().Params())->Values->Default->ActivityAdsCount;
    // Only entries of type Activity count. With 5 allowed and 2 watched 3 are left; with 5 allowed
    // and 6 watched the result is 0, not -1.
    return std::max(0.0f, allowed - float(AdsIndexExtensions::OfType(watched, AdsIndexType::Activity).size()));
}

// Rendering saves the player, which nobody needs in every second without one.
bool ActivityViewBehaviour::HasAdAgain() const {
    if (!_lastRequestedPlacement || !Context().Ads().Available(*_lastRequestedPlacement)) return false;
    // Works on the stored entries and the present time instead of awaiting a refresh, so the loop
    // can call it on every tick.
    return AdsLeft(AdsIndexExtensions::Recent(PlayerOf(Context().User())->AdsIndices, _timeService->Current())) > 0.0f;
}

void ActivityViewBehaviour::ShowTimeLeft() {
    const Engine::Duration left = _timeService->TimeLeft(*_latestRenderContext->Activity);
    // Between the end of the time and the render that follows, zero is shown instead of a negative
    // time.
    _timerText->SetText(_timeService->DefaultFormat(std::max(left, Engine::Duration())));
    SetHardPrice(HardPrice());
}

// Worked out anew from the time left on every call, so the price shown moves with the timer, and a
// press pays what holds at that moment. It is never negative.
int ActivityViewBehaviour::HardPrice() const {
    const Engine::Duration left = _timeService->TimeLeft(*_latestRenderContext->Activity);
    return std::max(0, ValuesExtensions::HardByDuration(*ParamsOf(Context().Params())->Values->Default, left));
}

void ActivityViewBehaviour::SetHardPrice(int value) {
    _hardIcon->SetActive(value != 0);
    if (value == 0) {
        _hardValueText->SetText(Engine::ToUpper(Context().Localization().GetString("free")));
        _hardValueText->SetColor(AmountColor(true));
        return;
    }
    const bool isEnough = PlayerOf(Context().User())->Collectables.Enough({{CollectableType::Hard, value}});
    _hardValueText->SetText(std::to_string(value));
    _hardValueText->SetColor(AmountColor(isEnough));
}

void ActivityViewBehaviour::OnActivityComplete(const Shared<IActivity>& activity) {
    // Compared by id, since the service may hand over another object for the same activity. The
    // new object is the one rendered, with the cost kept from before.
    if (_latestRenderContext && _latestRenderContext->Activity && _latestRenderContext->Activity->Id == activity->Id)
        Start(RenderAsync({activity, _latestRenderContext->Value}));
}

// ---- What the player presses

Engine::Task<> ActivityViewBehaviour::OnActionButtonClick() {
    // Held until this coroutine ends, including the save below. A press on either button during
    // that time is dropped, not queued.
    const auto turn = _busy.Take();
    if (!turn) co_return;
    const ActivityViewState state = _latestStateProperty.Value();
    if (state == ActivityViewState::NotEnoughCurrency) {
        _audioTrackService->Play(Services::AudioTrackType::TapUnavailable);
        co_return co_await OpenNoMoneyOverlay();
    }
    // The press still goes on to the listeners, with InProgressNoAds as its state.
    if (state == ActivityViewState::InProgressNoAds) ShowNoAdsHint();

    // Taken before the save is awaited, so a render in the meantime can't change what is reported.
    const ActivityViewResult result{state, _latestRenderContext ? _latestRenderContext->Activity : nullptr,
                                    _lastRequestedPlacement, std::nullopt};
    if (state == ActivityViewState::InProgress && result.Placement) {
        // Only boxes use up the allowance that AdsLeft counts; other activities are noted under
        // None.
        const auto type = result.Activity->Type == ActivityType::OpenBox ? AdsIndexType::Activity : AdsIndexType::None;
        // Awaited before the result is emitted, so whoever reacts to it finds the advertisement
        // already noted.
        co_await Context().User().UpdateAsync(
            Properties::Builder(PlayerOf(Context().User())).AdsIndex(AdsIndex::Now(type, result.Activity->Id)).Build());
    }
    _onClickSubject.Emit(result);
}

Engine::Task<> ActivityViewBehaviour::OnForceFinishButtonClick() {
    if (!_latestRenderContext || !_latestRenderContext->Activity) co_return;
    const auto turn = _busy.Take();
    if (!turn) co_return;
    SetInteractable(false);
    // Gives the buttons back on every way out: too few gems, an exception, or success.
    const Engine::ScopeGuard done([this] { SetInteractable(true); });
    const Shared<IActivity> activity = _latestRenderContext->Activity;
    // A second press for the same activity skips the payment and reports the price that was taken
    // the first time. Another id pays anew and replaces the entry.
    if (!_paid || _paid->first != activity->Id) {
        const Collectable price{CollectableType::Hard, HardPrice()};
        if (!co_await HasGemsAsync(Context(), price.Amount, GemsPrompt::Notice, &*_audioTrackService)) co_return;
        co_await PayFinishAsync(activity->Id, price);
    }
    // Says ReadyToComplete although the timer may still run; the price that comes with it tells
    // this from a plain claim.
    _onClickSubject.Emit({ActivityViewState::ReadyToComplete, activity, _lastRequestedPlacement, _paid->second});
}

// The id and price are taken by value, so they outlast the wait. The payment is remembered only
// after the spending has succeeded; if that throws, the next press tries to pay again.
Engine::Ready<> ActivityViewBehaviour::PayFinishAsync(std::string activityId, Collectable price) {
    co_await SpendGemsAsync(Context(), price, Services::ResourceSinkType::ActivityFinish);
    _paid.emplace(std::move(activityId), price);
}

Engine::Task<> ActivityViewBehaviour::OpenNoMoneyOverlay() {
    const int missing =
        PlayerOf(Context().User())->Collectables.Diff(_latestRenderContext->Value, CollectableType::Soft);
    const auto prompt =
        co_await Context().Ui().OpenOverlayAsync<NotEnoughSoftOverlay>(Share(NotEnoughContext{missing}));
    prompt->ActionClickListener()
        .Subscribe(*this,
                   [this] {
                       // Without this the repeated press would find NotEnoughCurrency and open the
                       // prompt again. With it, the press goes straight to the listeners as
                       // ReadyToStart, and the wallet isn't asked again here.
                       SetState(ActivityViewState::ReadyToStart);
                       return OnActionButtonClick();
                   })
        .Until(*prompt);
}

void ActivityViewBehaviour::ShowNoAdsHint() {
    _noAdsHintLayout->SetActive(true);
    _mainButton->SetInteractable(false);
    // Kept in a slot so that OnDisable can tell whether the hint is still up and end it early.
    _noAdsHintTimer = Engine::After(NoAdsHintTime, [this] { HideNoAdsHint(); }).Until(*this);
}

void ActivityViewBehaviour::HideNoAdsHint() {
    // Reached from the timer or from OnDisable; clearing the slot keeps a pending timer from
    // hiding a later hint too soon.
    _noAdsHintTimer.Clear();
    _noAdsHintLayout->SetActive(false);
    _mainButton->SetInteractable(true);
}

}
