#pragma once

#include "base/harbor_service.h"
#include "framework/bootstrap_service.h"

namespace Lumo {
struct ILoadingService;
struct ILoggerService;
}
namespace Platform {
class ICrashReporter;
}

namespace Tavren::Services {

class DefaultHarborService final : public IHarborService, public Lumo::IBootstrapService {
public:
    // The start-up goes on without an SDK that isn't ready by then.
    static constexpr double MaxWaitSeconds = 10.0;

    DefaultHarborService(Platform::IPublisherSdk& sdk, Lumo::ILoggerService& loggerService,
                         Lumo::ILoadingService& loadingService, Platform::ICrashReporter* crashReporter);

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return -64; }

    Engine::Stream<Platform::SdkState>& StateListener() override { return _state; }
    Engine::Stream<float>& ProgressListener() override { return _progress; }

    bool PremiumEnabled() const override { return _sdk.IsPremium(); }
    void EnablePremium() override { _sdk.SetPremium(true); }
    void DisablePremium() override { _sdk.SetPremium(false); }

    bool SupportedVersion() const override { return _supportedVersion; }
    std::optional<std::string> AbTestGroup() const override { return _abTestGroup; }
    std::optional<std::string> AmplitudeKey() const override { return _amplitudeKey; }
    float AmplitudeSamplingRate() const override { return _amplitudeSamplingRate; }
    std::optional<std::string> OverwriteParamsUrl() const override { return _overwriteParamsUrl; }

    bool InterstitialAvailable(Text placement) const override;
    Engine::Task<> ShowInterstitialAsync(std::string placement) override;
    bool RewardedAvailable(Text placement) const override;
    Engine::Task<bool> ShowRewardedAsync(std::string placement) override;
    Engine::Task<> RewardedClosedAsync() override { return _rewardedClosed; }

    std::string PrivacyPolicyLink() const override { return _sdk.PrivacyPolicyLink(); }
    void OpenSupportPage(Text extra) override { _sdk.OpenSupportPage(std::string(extra)); }
    bool ShowRateAppPopup() override { return _sdk.ShowRatePopup(0); }
    bool ShowCustomRateAppPopup(int rating) override { return _sdk.ShowRatePopup(rating); }
    void GrantGdprConsent() override { _sdk.GrantConsent(); }
    void RevokeGdprConsent() override { _sdk.RevokeConsent(); }
    std::optional<bool> GdprApplicable() const override { return _sdk.IsConsentNeeded(); }
    int GetGdprStatus() const override { return _sdk.ConsentStatus(); }
    void RequestNotificationToken() override;
    std::string GetLocalizedString(Text key, const std::vector<std::string>& substitutes) const override;

    void TrackInterstitialOffer(Text place, Text extra) override;
    void TrackRewardedOffer(Text place, Text extra) override;
    void LogFacebookEvent(Text name, std::optional<float> value, const Engine::AnyMap& args) override;
    void SetCrashlyticsParam(Text name, Text value) override;
    void LogFirebaseEvent(Text name, Text extra) override;
    void LogFirebaseEvent(Text name, Text parameter, const Engine::Any& value) override;
    void LogFirebaseEvent(Text name, std::optional<float> value, const Engine::AnyMap& args) override;
    void SetFirebaseUserProperty(Text key, Text value) override;

    void TrackLevelStarted(int level) override;
    void TrackLevelStarted(Text tag, int level) override;
    void TrackLevelStarted(Text tag, int level, int score, Text extra) override;
    void TrackLevelExtraStarted(Text tag, int number, Text extra1, Text extra2) override;
    void TrackLevelStarted(Text tag, int level, int score, Text extra, int number, Text player) override;
    void TrackLevelCompleted(int level, int score) override;
    void TrackLevelCompleted(Text tag, int level, int score) override;
    void TrackLevelExtraCompleted(Text tag, int score, int number, Text extra1, Text extra2) override;
    void TrackLevelCompleted(Text tag, int level, int score, Text extra) override;
    void TrackLevelCompleted(Text tag, int level, int score, Text extra, int number, Text player) override;
    void TrackLevelFailed(int level, int score) override;
    void TrackLevelFailed(Text tag, int level, int score) override;
    void TrackLevelFailed(Text tag, int level, int score, Text extra) override;
    void TrackLevelFailed(Text tag, int level, int score, Text extra, int number, Text player) override;

    void TrackTutorialCompleted() override;
    void TrackTutorialStep(Text tutorial, Text step) override;

    void TrackEvent(Text name) override;
    void TrackEvent(Text name, int number) override;
    void TrackEvent(Text name, int number1, int number2) override;
    void TrackEvent(Text name, int number1, int number2, Text text) override;
    void TrackEvent(Text name, int number1, int number2, int number3, Text text) override;
    void TrackEvent(Text name, Text text) override;
    void TrackEvent(Text name, Text text1, Text text2) override;
    void TrackEvent(Text name, int number, Text text1, Text text2) override;
    void TrackEvent(Text name, int number1, int number2, Text text1, Text text2) override;
    void TrackTagEvent(Text name, Text tag, int number1, int number2, Text text1, Text text2) override;
    void TrackItem(Text item) override;
    void TrackScreen(Text screen) override;
    void TrackClick(Text screen, Text element) override;

    void TrackSoftIncome(int amount, int total, Text place, Text extra) override;
    void TrackSoftOutcome(int amount, int total, Text place, Text extra) override;
    void TrackHardIncome(int amount, int total, Text place, Text extra) override;
    void TrackHardOutcome(int amount, int total, Text place, Text extra) override;

    void TrackApplicationLoaded() override;
    void TrackEventWithoutInit(Text name, Text parameter) override;
    void TrackPurchase(const Platform::PlatformProduct& product) override;

    void StartFpsTag(Text tag) override;
    void EndFpsTag(Text tag) override;
    void StartTimeFpsTag(Text tag, float seconds) override;

private:
    void Connect();
    void Watch();
    void Finish();

    Platform::IPublisherSdk& _sdk;
    Lumo::ILoggerService& _loggerService;
    Lumo::ILoadingService& _loadingService;
    Platform::ICrashReporter* _crashReporter;

    Engine::Property<Platform::SdkState> _state{Platform::SdkState::NotStarted};
    Engine::Property<float> _progress{0.0f};
    Engine::Lifetime _waiting;  // what is only listened to until the SDK is ready
    Engine::Completion<> _ready;
    Engine::Task<> _rewardedClosed;
    double _deadline = 0.0;  // real time
    bool _isStarted = false;
    bool _isInitialized = false;

    bool _supportedVersion = false;
    std::optional<std::string> _abTestGroup;
    std::optional<std::string> _amplitudeKey;
    float _amplitudeSamplingRate = 0.0f;
    std::optional<std::string> _overwriteParamsUrl;
};

}
