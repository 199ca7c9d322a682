/*
 * Answers the whole publisher interface with fixed values, so code that depends on it can run with
 * no SDK behind it. Questions get constants, commands and tracking calls have empty bodies, and no
 * call changes what a later one returns. The only state is a pair of properties, handed out by
 * reference as streams: one starts as ready, the other as fully loaded, so code that waits for
 * either finds it already there.
 */
#pragma once

#include "analytics/harbor_service.h"

// A publisher that has nothing to say.
class SilentHarbor final : public Tavren::Services::IHarborService {
public:
    Engine::Stream<Platform::SdkState>& StateListener() override { return _state; }
    Engine::Stream<float>& ProgressListener() override { return _progress; }
    // Stays false even after EnablePremium, because neither switch below stores anything.
    bool PremiumEnabled() const override { return false; }
    void EnablePremium() override {}
    void DisablePremium() override {}
    bool SupportedVersion() const override { return true; }
    // The one optional here that holds a value. The others come back empty, so a caller takes its
    // "no value" path for the key, the params address and GDPR, but sees a group named "test".
    std::optional<std::string> AbTestGroup() const override { return "test"; }
    std::optional<std::string> AmplitudeKey() const override { return {}; }
    float AmplitudeSamplingRate() const override { return 0.0f; }
    std::optional<std::string> OverwriteParamsUrl() const override { return {}; }
    bool InterstitialAvailable(Text) const override { return false; }
    // Not a coroutine: the task is made and returned at once, with no frame awaited.
    Engine::Task<> ShowInterstitialAsync(std::string) override { return {}; }
    bool RewardedAvailable(Text) const override { return false; }
    // False agrees with RewardedAvailable: a caller that skips the availability check and shows
    // the advertisement anyway still gets no reward.
    Engine::Task<bool> ShowRewardedAsync(std::string) override { return false; }
    std::string PrivacyPolicyLink() const override { return {}; }
    void OpenSupportPage(Text) override {}
    bool ShowRateAppPopup() override { return false; }
    bool ShowCustomRateAppPopup(int) override { return false; }
    void GrantGdprConsent() override {}
    void RevokeGdprConsent() override {}
    // Empty is a third answer beside true and false. Granting or revoking consent leaves both this
    // and the status of 0 as they are.
    std::optional<bool> GdprApplicable() const override { return {}; }
    int GetGdprStatus() const override { return 0; }
    void RequestNotificationToken() override {}
    // Gives an empty text and not the key, so a label filled from here is blank.
    std::string GetLocalizedString(Text, const std::vector<std::string>&) const override { return {}; }
    void TrackInterstitialOffer(Text, Text) override {}
    void TrackRewardedOffer(Text, Text) override {}
    void LogFacebookEvent(Text, std::optional<float>, const Engine::AnyMap&) override {}
    void SetCrashlyticsParam(Text, Text) override {}
    void LogFirebaseEvent(Text, Text) override {}
    void LogFirebaseEvent(Text, Text, const Engine::Any&) override {}
    void LogFirebaseEvent(Text, std::optional<float>, const Engine::AnyMap&) override {}
    void SetFirebaseUserProperty(Text, Text) override {}
    // From here on the arguments are unnamed and dropped, so nothing can be asserted about them
    // afterwards. Each overload is marked override, so a signature changed in the interface stops
    // the build here instead of leaving a stale method behind.
    void TrackLevelStarted(int) override {}
    void TrackLevelStarted(Text, int) override {}
    void TrackLevelStarted(Text, int, int, Text) override {}
    void TrackLevelExtraStarted(Text, int, Text, Text) override {}
    void TrackLevelStarted(Text, int, int, Text, int, Text) override {}
    void TrackLevelCompleted(int, int) override {}
    void TrackLevelCompleted(Text, int, int) override {}
    void TrackLevelExtraCompleted(Text, int, int, Text, Text) override {}
    void TrackLevelCompleted(Text, int, int, Text) override {}
    void TrackLevelCompleted(Text, int, int, Text, int, Text) override {}
    void TrackLevelFailed(int, int) override {}
    void TrackLevelFailed(Text, int, int) override {}
    void TrackLevelFailed(Text, int, int, Text) override {}
    void TrackLevelFailed(Text, int, int, Text, int, Text) override {}
    void TrackTutorialCompleted() override {}
    void TrackTutorialStep(Text, Text) override {}
    void TrackEvent(Text) override {}
    void TrackEvent(Text, int) override {}
    void TrackEvent(Text, int, int) override {}
    void TrackEvent(Text, int, int, Text) override {}
    void TrackEvent(Text, int, int, int, Text) override {}
    void TrackEvent(Text, Text) override {}
    void TrackEvent(Text, Text, Text) override {}
    void TrackEvent(Text, int, Text, Text) override {}
    void TrackEvent(Text, int, int, Text, Text) override {}
    void TrackTagEvent(Text, Text, int, int, Text, Text) override {}
    void TrackItem(Text) override {}
    void TrackScreen(Text) override {}
    void TrackClick(Text, Text) override {}
    void TrackSoftIncome(int, int, Text, Text) override {}
    void TrackSoftOutcome(int, int, Text, Text) override {}
    void TrackHardIncome(int, int, Text, Text) override {}
    void TrackHardOutcome(int, int, Text, Text) override {}
    void TrackApplicationLoaded() override {}
    void TrackEventWithoutInit(Text, Text) override {}
    void TrackPurchase(const Platform::PlatformProduct&) override {}
    void StartFpsTag(Text) override {}
    void EndFpsTag(Text) override {}
    void StartTimeFpsTag(Text, float) override {}

private:
    // Set from construction, and no method of this class assigns it again. The stream refers to
    // this member, so the harbor has to outlive whoever listens to it.
    Engine::Property<Platform::SdkState> _state{Platform::SdkState::Ready};
    Engine::Property<float> _progress{1.0f};
};
