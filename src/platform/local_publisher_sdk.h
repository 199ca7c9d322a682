/*
 * Declares a publisher that gets ready by itself once Initialize was called, while the program's
 * frames go on. State and Progress can be asked at any time and show how far it is; Values is
 * worth reading only when IsInitialized says so. Consent and the premium flag aren't members,
 * since they are looked up anew at each call.
 */
#pragma once

#include <filesystem>
#include <memory>

#include "engine/core/subscription.h"
#include "platform/publisher_sdk.h"

namespace Platform {

// Declared only, so that users of this header don't depend on the event file's.
class EventFile;

// A publisher on this machine: remote values come from the build settings, advertisements are for invented products,
// and what is tracked goes into a file.
class LocalPublisherSdk final : public IPublisherSdk {
public:
    explicit LocalPublisherSdk(std::filesystem::path trackingFile);
    ~LocalPublisherSdk() override;

    void Initialize(const std::string& applicationKey, bool hasAutomaticBanners) override;
    bool IsInitialized() const override { return _state == SdkState::Ready; }
    SdkState State() const override { return _state; }
    float Progress() const override { return _progress; }
    const RemoteValues& Values() const override { return _values; }

    bool IsPremium() const override;
    void SetPremium(bool isPremium) override;
    bool IsInterstitialReady(const std::string& placement) const override;
    bool IsRewardedReady(const std::string& placement) const override;
    void ShowInterstitial(const std::string& placement, std::function<void()> closed) override;
    void ShowRewarded(const std::string& placement, std::function<void()> earned,
                      std::function<void()> closed) override;

    std::optional<bool> IsConsentNeeded() const override;
    int ConsentStatus() const override;
    void GrantConsent() override;
    void RevokeConsent() override;

    std::string PrivacyPolicyLink() const override;
    void OpenSupportPage(const std::string& extra) override;
    bool ShowRatePopup(int rating) override;
    std::string LocalizedText(const std::string& key, const std::vector<std::string>& substitutes) const override;

    // Nothing is tracked for players who have withdrawn their consent.
    void Track(const std::string& call, const Engine::AnyList& arguments) override;

private:
    void Step();

    std::unique_ptr<EventFile> _tracking;
    // Only moves forward, from NotStarted over Connecting and LoadingValues to Ready.
    SdkState _state = SdkState::NotStarted;
    float _progress = 0.0f;
    RemoteValues _values;
    // Holds the subscription to the frames from Initialize until Ready; clearing it ends the
    // steps.
    Engine::SubscriptionSlot _steps;
};

}
