/*
 * Plays the publisher's SDK with answers that a test can set through public fields. The fields are
 * read at each call, so a change made in the middle of a test counts from the next question on.
 * Everything else is fixed: no premium, no advertisements, a supported version, and tracking calls
 * that drop their arguments. A test that needs to see one of those calls can derive from the
 * struct and override it.
 */
#pragma once

#include "base/harbor_service.h"
#include "platform/consent.h"

// A publisher's SDK that says what the test wants, and takes everything in silence.
struct TestHarbor : Tavren::Services::IHarborService {
    // Starts as ready, with progress at 1, so code that waits for the SDK goes straight on. To
    // test the waiting itself, assign another state before that code runs. Listeners refer to
    // these members, so the harbor has to outlive them.
    Engine::Property<Platform::SdkState> States{Platform::SdkState::Ready};
    Engine::Property<float> Progress{1.0f};
    // Empty until a test fills it, which means that the player is in no test group.
    std::optional<std::string> Group;
    std::optional<std::string> ParamsUrl;
    // Has three answers: empty for not known, otherwise true or false. It is independent of
    // Consent, so a test sets the two separately.
    std::optional<bool> IsGdprApplicable;
    Platform::Consent Consent = Platform::Consent::Granted;

    Engine::Stream<Platform::SdkState>& StateListener() override { return States; }
    Engine::Stream<float>& ProgressListener() override { return Progress; }
    // Empty braces give the type's zero value, here false. The same holds for the other bool and
    // float answers written this way.
    bool PremiumEnabled() const override { return {}; }
    void EnablePremium() override {}
    void DisablePremium() override {}
    bool SupportedVersion() const override { return true; }
    std::optional<std::string> AbTestGroup() const override { return Group; }
    std::optional<std::string> AmplitudeKey() const override { return {}; }
    float AmplitudeSamplingRate() const override { return {}; }
    std::optional<std::string> OverwriteParamsUrl() const override { return ParamsUrl; }
    bool InterstitialAvailable(Text) const override { return {}; }
    Engine::Task<> ShowInterstitialAsync(std::string) override { return {}; }
    bool RewardedAvailable(Text) const override { return {}; }
    // No reward is earned, in line with RewardedAvailable. The word false is spelled out because
    // empty braces would initialize the task and not its result.
    Engine::Task<bool> ShowRewardedAsync(std::string) override { return false; }
    // Returns at once, without waiting for any advertisement to close.
    Engine::Task<> RewardedClosedAsync() override { return {}; }
    std::string PrivacyPolicyLink() const override { return {}; }
    void OpenSupportPage(Text) override {}
    bool ShowRateAppPopup() override { return {}; }
    bool ShowCustomRateAppPopup(int) override { return {}; }
    void GrantGdprConsent() override {}
    // The one call that changes a field: a test can check Consent afterwards, and GetGdprStatus
    // reports the new value from then on.
    void RevokeGdprConsent() override { Consent = Platform::Consent::Revoked; }
    std::optional<bool> GdprApplicable() const override { return IsGdprApplicable; }
    // The number is the enum's own value, so it follows any reordering of Platform::Consent.
    int GetGdprStatus() const override { return int(Consent); }
    void RequestNotificationToken() override {}
    // Returns an empty text whatever the key and the arguments are.
    std::string GetLocalizedString(Text, const std::vector<std::string>&) const override { return {}; }
    void TrackInterstitialOffer(Text, Text) override {}
    void TrackRewardedOffer(Text, Text) override {}
    void LogFacebookEvent(Text, std::optional<float>, const Engine::AnyMap&) override {}
    void SetCrashlyticsParam(Text, Text) override {}
    void LogFirebaseEvent(Text, Text) override {}
    void LogFirebaseEvent(Text, Text, const Engine::Any&) override {}
    void LogFirebaseEvent(Text, std::optional<float>, const Engine::AnyMap&) override {}
    void SetFirebaseUserProperty(Text, Text) override {}
    // These overloads differ only in the number and types of their arguments. Override ties each
    // to one in the interface, so a changed signature is caught by the compiler.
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
    // The product is neither read nor kept, so a test of purchases has to check them elsewhere.
    void TrackPurchase(const Platform::PlatformProduct&) override {}
    void StartFpsTag(Text) override {}
    void EndFpsTag(Text) override {}
    void StartTimeFpsTag(Text, float) override {}
};
