#pragma once

#include "engine/core/json.h"
#include "framework/loading_service.h"
#include "platform/publisher_sdk.h"

// A publisher's SDK that does what the test says.
struct TestSdk final : Platform::IPublisherSdk {
    Platform::SdkState Current = Platform::SdkState::NotStarted;
    float Loaded = 0.0f;
    Platform::RemoteValues Remote{.SupportedVersion = 1};
    bool RaisesError = false;
    bool Premium = false;
    bool HasAds = true;
    bool FailsToShow = false;
    std::string Key;
    std::function<void()> ClosedInterstitial;
    std::function<void()> Earned;
    std::function<void()> ClosedRewarded;
    int Shown = 0;
    std::vector<std::string> Tracked;  // "TrackEvent["dice_screen_open",…]"

    void Initialize(const std::string& applicationKey, bool) override {
        Key = applicationKey;
        if (RaisesError) throw Engine::IoException("no network");
    }
    bool IsInitialized() const override { return Current == Platform::SdkState::Ready; }
    Platform::SdkState State() const override { return Current; }
    float Progress() const override { return Loaded; }
    const Platform::RemoteValues& Values() const override { return Remote; }

    bool IsPremium() const override { return Premium; }
    void SetPremium(bool isPremium) override { Premium = isPremium; }
    bool IsInterstitialReady(const std::string&) const override { return HasAds; }
    bool IsRewardedReady(const std::string&) const override { return HasAds; }
    void ShowInterstitial(const std::string&, std::function<void()> closed) override {
        if (FailsToShow) throw Engine::IoException("no picture");
        ++Shown;
        ClosedInterstitial = std::move(closed);
    }
    void ShowRewarded(const std::string&, std::function<void()> earned, std::function<void()> closed) override {
        if (FailsToShow) throw Engine::IoException("no picture");
        ++Shown;
        Earned = std::move(earned);
        ClosedRewarded = std::move(closed);
    }

    std::optional<bool> IsConsentNeeded() const override { return true; }
    int ConsentStatus() const override { return 0; }
    void GrantConsent() override {}
    void RevokeConsent() override {}
    std::string PrivacyPolicyLink() const override { return {}; }
    void OpenSupportPage(const std::string&) override {}
    bool ShowRatePopup(int) override { return true; }
    std::string LocalizedText(const std::string& key, const std::vector<std::string>&) const override { return key; }
    void Track(const std::string& call, const Engine::AnyList& arguments) override {
        Tracked.push_back(call + Engine::ToJson(Engine::Any(arguments)));
    }
};

struct NoLoading final : Lumo::ILoadingService {
    void Report(const Lumo::FluentProgress&) override {}
};
