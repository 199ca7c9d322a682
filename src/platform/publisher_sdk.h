#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/any.h"
#include "engine/core/enum.h"

namespace Platform {

enum class SdkState { NotStarted, Connecting, LoadingValues, Ready, Failed };
ENUM_NAMES(SdkState, NotStarted, Connecting, LoadingValues, Ready, Failed)

// What the publisher sets for all players from outside.
struct RemoteValues {
    int SupportedVersion = 0;
    std::string AbTestGroup;
    std::string AmplitudeKey;
    float AmplitudeSamplingRate = 0.0f;
    std::string OverwriteParamsUrl;
};

// Main thread only; callbacks come there too.
class IPublisherSdk {
public:
    virtual ~IPublisherSdk() = default;

    virtual void Initialize(const std::string& applicationKey, bool hasAutomaticBanners) = 0;
    virtual bool IsInitialized() const = 0;
    virtual SdkState State() const = 0;
    virtual float Progress() const = 0;              // of the initialisation, 0 to 1
    virtual const RemoteValues& Values() const = 0;  // once it is initialised

    // Premium players see no advertisements between races.
    virtual bool IsPremium() const = 0;
    virtual void SetPremium(bool isPremium) = 0;
    virtual bool IsInterstitialReady(const std::string& placement) const = 0;
    virtual bool IsRewardedReady(const std::string& placement) const = 0;
    virtual void ShowInterstitial(const std::string& placement, std::function<void()> closed) = 0;
    // Earned comes first, while it is still shown, and not at all for whoever leaves early.
    virtual void ShowRewarded(const std::string& placement, std::function<void()> earned,
                              std::function<void()> closed) = 0;

    virtual std::optional<bool> IsConsentNeeded() const = 0;  // nothing while it isn't known
    virtual int ConsentStatus() const = 0;                    // 0 not asked, 1 granted, 2 revoked
    virtual void GrantConsent() = 0;
    virtual void RevokeConsent() = 0;

    virtual std::string PrivacyPolicyLink() const = 0;
    virtual void OpenSupportPage(const std::string& extra) = 0;
    virtual bool ShowRatePopup(int rating) = 0;  // stars to begin with; false when it can't be shown
    // The publisher's own texts; one that it doesn't know is its key.
    virtual std::string LocalizedText(const std::string& key, const std::vector<std::string>& substitutes) const = 0;

    // All of the publisher's tracking calls, by name.
    virtual void Track(const std::string& call, const Engine::AnyList& arguments = {}) = 0;
};

}
