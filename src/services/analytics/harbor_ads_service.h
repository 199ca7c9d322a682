/*
 * Declares the advertisement service. Callers ask Available, or go straight to InterstitialAsync
 * or RewardedAsync, which check for themselves. Both kinds share the flag that keeps two
 * advertisements from showing at once, and ClosedAsync lets a caller wait for the end of the last
 * rewarded one.
 */
#pragma once

#include "framework/ads_service.h"

namespace Lumo {
class IAnalyticsService;
class IHapticService;
struct IInputService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct ISettingsService;
struct IUserService;
}

namespace Tavren::Services {

struct IDeveloperService;
struct IHarborService;

// Decides whether a placement may show an advertisement now, and shows it with the publisher's SDK.
class HarborAdsService final : public Lumo::IAdsService {
public:
    HarborAdsService(IHarborService& harborService, Lumo::IParamsService& paramsService,
                     Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService,
                     Lumo::IInputService& inputService, Lumo::ISettingsService& settingsService,
                     Lumo::IUserService& userService, Lumo::IHapticService& hapticService,
                     Lumo::IAnalyticsService& analyticsService, IDeveloperService& developerService);

    bool Available(const Lumo::IAdPlacement& placement) override;
    // Banners are ignored here, though IsReady reports them as ready.
    void Banner(bool) override {}
    Engine::Task<> InterstitialAsync(Lumo::AdPlacementPtr placement) override;
    Engine::Task<bool> RewardedAsync(Lumo::AdPlacementPtr placement) override;
    // Hands out the task of the latest rewarded advertisement; a new one replaces it.
    Engine::Task<> ClosedAsync() override { return _rewardedEnd; }
    Engine::Ready<> ImplicitEnableAsync(bool isEnabled) override;
    Engine::Ready<bool> ImplicitEnabledAsync() override;

private:
    bool IsReady(const Lumo::IAdPlacement& placement) const;
    bool IsAllowed(const Lumo::IAdPlacement& placement) const;
    // Whether it can be shown right now: available, and no other one is on the screen.
    bool CanShow(const Lumo::IAdPlacement& placement);
    // Takes the reward's task as well, to know at the closing whether it was earned.
    Engine::Task<> EndRewardedAsync(Lumo::AdPlacementPtr placement, Engine::Task<bool> earned);

    // None of these services is owned; each must outlive this object and the tasks it has running.
    IHarborService& _harborService;
    Lumo::IParamsService& _paramsService;
    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
    Lumo::IInputService& _inputService;
    Lumo::ISettingsService& _settingsService;
    Lumo::IUserService& _userService;
    Lumo::IHapticService& _hapticService;
    Lumo::IAnalyticsService& _analyticsService;
    IDeveloperService& _developerService;
    // True from the showing of an advertisement until it has ended, and read by CanShow.
    bool _isShowing = false;
    Engine::Task<> _rewardedEnd;
};

}
