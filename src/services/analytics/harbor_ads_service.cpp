/*
 * Decides whether an advertisement may show and runs it from start to end. Available combines the
 * remote settings, the SDK's readiness, the session count and the rules for the player; CanShow
 * adds that no other advertisement is on the screen. Interstitials and rewarded ones then share
 * the same path: a forced outcome from the settings is handled first, the start event is sent,
 * haptics are released and the harbor service is asked to show. They end differently: an
 * interstitial restores everything in its own scope, a rewarded one in a separate task that waits
 * for the closing.
 */
#include "services/analytics/harbor_ads_service.h"

#include "base/harbor_service.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/core/type_name.h"
#include "framework/haptic_service.h"
#include "framework/input_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/serialize_service.h"
#include "framework/settings_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/values.h"
#include "platform/device_preferences.h"
#include "services/developer/developer_service.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Format;
using Lumo::PlacementType;

namespace {

// {0} takes the colour and {1} the placement's type name: grey for a refused placement, green for
// one about to show.
constexpr std::string_view ColorFmt = "[Ads]: <b><color={0}>{1}</color></b>";

// typeid on the reference gives the placement's real class, not the interface, so the log tells
// placements apart. "A::B" is written as "A.B".
std::string TextOf(const Lumo::IAdPlacement& placement) {
    return Engine::Replace(Engine::FullTypeName(typeid(placement)), "::", ".");
}

// Lets a tester see how callers cope with a failed advertisement. Any other outcome passes through
// without effect.
void ThrowIfForced(Lumo::AdsType outcome) {
    if (outcome == Lumo::AdsType::Failure) throw Engine::InvalidOperationException("forced failure");
}

}

HarborAdsService::HarborAdsService(IHarborService& harborService, Lumo::IParamsService& paramsService,
                                   Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService,
                                   Lumo::IInputService& inputService, Lumo::ISettingsService& settingsService,
                                   Lumo::IUserService& userService, Lumo::IHapticService& hapticService,
                                   Lumo::IAnalyticsService& analyticsService, IDeveloperService& developerService)
    : _harborService(harborService),
      _paramsService(paramsService),
      _loggerService(loggerService),
      _serializeService(serializeService),
      _inputService(inputService),
      _settingsService(settingsService),
      _userService(userService),
      _hapticService(hapticService),
      _analyticsService(analyticsService),
      _developerService(developerService) {}

bool HarborAdsService::Available(const Lumo::IAdPlacement& placement) {
    _loggerService.Debug("[Ads]: RequestPlacement(" + placement.Name() + ")");
    const List<Placement>& placements = ParamsOf(_paramsService)->Ads->Placements;
    const auto found = FindBy(placements, &Placement::Name, placement.Name());
    // Used when the parameters don't know the placement: it counts as enabled, so a missing entry
    // alone doesn't block the advertisement. A found entry replaces the whole of it.
    Placement settings{.Name = placement.Name(), .Enabled = true};
    if (found)
        settings = *found;
    else
        _loggerService.Warning("[Ads]: Can't find settings for placement " + placement.Name() +
                               ". Fallback to defaults...");

    // All checks run before the result is put together, so the log below shows each answer even
    // when an earlier one already refuses.
    const int session = Platform::SessionCount(Platform::DevicePreferences());
    const bool isReady = IsReady(placement);
    const bool isAllowed = IsAllowed(placement);
    // Zero switches the session rule off. With 3, session 2 is refused and session 3 is the first
    // to pass.
    const bool isSessionPass = settings.StartsAfterSession == 0 || session >= settings.StartsAfterSession;
    _loggerService.Debug(
        Format("[Ads/Requirements]: {0} -> {1}", TextOf(placement),
               _serializeService.AsStringUnsafe(Engine::Any(Engine::AnyMap{{"sessionIndex", session},
                                                                           {"isEnabled", settings.Enabled},
                                                                           {"isAvailable", isReady},
                                                                           {"isSessionPass", isSessionPass},
                                                                           {"isAllowed", isAllowed}}))));
    return settings.Enabled && isReady && isSessionPass && isAllowed;
}

bool HarborAdsService::IsReady(const Lumo::IAdPlacement& placement) const {
    switch (placement.Type()) {
        case PlacementType::Banner:
            // The harbor service isn't asked about banners.
            return true;
        case PlacementType::Interstitial:
            return _harborService.InterstitialAvailable(placement.Name());
        case PlacementType::Rewarded:
            return _harborService.RewardedAvailable(placement.Name());
    }
    // Reached only by a type that has no case above.
    throw Engine::ArgumentOutOfRangeException("placement");
}

// New players race in peace, and some games show an advertisement after every second race only.
bool HarborAdsService::IsAllowed(const Lumo::IAdPlacement& placement) const {
    // The rules below hold for the interstitial after a race alone; other placements are allowed
    // at once.
    if (!dynamic_cast<const AfterRaceInterstitial*>(&placement)) return true;
    const auto player = PlayerOf(_userService);
    const BaseValuesWrapper& values = *ParamsOf(_paramsService)->Values->Default;
    // A player without a race index counts as having 0 races, which is even and so passes the
    // parity check. A base of 10 and 3 events make 13, which is refused unless the type is Every.
    const int races = player->RaceIndex ? player->RaceIndex->Base + player->RaceIndex->Events : 0;
    // Both must hold: enough cups, and either the type Every or an even number of races.
    return player->Collectables.Safe(CollectableType::Cups) >= values.AfterRaceAdsCupsValue &&
           (values.AfterRaceAdsType == AfterRaceAdsType::Every || races % 2 == 0);
}

bool HarborAdsService::CanShow(const Lumo::IAdPlacement& placement) {
    // Available comes first, so its requirements are logged even while another advertisement is
    // showing.
    if (Available(placement) && !_isShowing) return true;
    _loggerService.Debug(Format(ColorFmt, "grey", TextOf(placement)));
    return false;
}

Engine::Task<> HarborAdsService::InterstitialAsync(Lumo::AdPlacementPtr placement) {
    // Checked before CanShow, so with advertisements switched off here the requirements are
    // neither worked out nor logged.
    if (!_developerService.AdsEnabled()) {
        _loggerService.Debug("[Ads]: Disabled by developer. Placement: " + placement->Name() + ".");
        co_return;
    }
    if (!CanShow(*placement)) co_return;
    // A forced success ends here: nothing is shown and no start or end event is sent.
    if (_settingsService.Ads() == Lumo::AdsType::Success) co_return;
    ThrowIfForced(_settingsService.Ads());

    _loggerService.Debug(Format(ColorFmt, "green", TextOf(*placement)));
    _analyticsService.Event(PlacementStart(*placement));
    {
        // Set before the wait, because other calls can run while this one is suspended and CanShow
        // must refuse them.
        _isShowing = true;
        _hapticService.Release();
        _inputService.Enabled(false);
        // Runs when the block is left, also by an exception from the wait, so the player always
        // gets input and haptics back.
        const Engine::ScopeGuard restore([this] {
            _isShowing = false;
            _inputService.Enabled(true);
            _hapticService.Acquire();
        });
        co_await _harborService.ShowInterstitialAsync(placement->Name());
    }
    // Outside the block, so input and haptics are restored before the event goes out. If showing
    // throws, this line isn't reached and no end event is sent.
    _analyticsService.Event(PlacementEnd(*placement));
}

Engine::Task<bool> HarborAdsService::RewardedAsync(Lumo::AdPlacementPtr placement) {
    if (!CanShow(*placement)) co_return false;
    // A forced success grants the reward without showing anything.
    if (_settingsService.Ads() == Lumo::AdsType::Success) co_return true;
    ThrowIfForced(_settingsService.Ads());

    _loggerService.Debug(Format(ColorFmt, "green", TextOf(*placement)));
    _analyticsService.Event(PlacementStart(*placement));
    const Engine::Task<bool> earned = _harborService.ShowRewardedAsync(placement->Name());
    // Not before: what can't be shown is never closed.
    _isShowing = true;
    _hapticService.Release();
    // The reward and the closing are two separate waits. This task takes care of the closing and
    // is kept for ClosedAsync, while the caller gets the reward's answer from the line below.
    _rewardedEnd = EndRewardedAsync(placement, earned);
    co_return co_await earned;
}

Engine::Task<> HarborAdsService::EndRewardedAsync(Lumo::AdPlacementPtr placement, Engine::Task<bool> earned) {
    // The flag and the haptics stay as RewardedAsync set them until the advertisement is closed,
    // whether or not the reward has been earned by then.
    co_await _harborService.RewardedClosedAsync();
    _isShowing = false;
    _hapticService.Acquire();
    // IsDone is asked first, so Result is read only from a finished task. No end event is sent
    // when the reward was refused or is still pending at the closing.
    if (earned.IsDone() && earned.Result()) _analyticsService.Event(PlacementEnd(*placement));
}

// Premium is the reverse of advertisements: enabling them disables premium, and the other way
// round. ImplicitEnabledAsync negates for the same reason.
Engine::Ready<> HarborAdsService::ImplicitEnableAsync(bool isEnabled) {
    if (isEnabled)
        _harborService.DisablePremium();
    else
        _harborService.EnablePremium();
    return {};
}

Engine::Ready<bool> HarborAdsService::ImplicitEnabledAsync() {
    return !_harborService.PremiumEnabled();
}

}
