#include "services/analytics/default_harbor_service.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/loading_service.h"
#include "framework/logger_service.h"
#include "framework/utils/rich_host.h"
#include "platform/build_settings.h"
#include "platform/crash_reporter.h"
#include "platform/purchases.h"

namespace Tavren::Services {

using Engine::Any;
using Engine::AnyMap;
using Platform::SdkState;

DefaultHarborService::DefaultHarborService(Platform::IPublisherSdk& sdk, Lumo::ILoggerService& loggerService,
                                           Lumo::ILoadingService& loadingService,
                                           Platform::ICrashReporter* crashReporter)
    : _sdk(sdk), _loggerService(loggerService), _loadingService(loadingService), _crashReporter(crashReporter) {}

Engine::Task<> DefaultHarborService::InitializeAsync() {
    if (!std::exchange(_isStarted, true)) Connect();
    return _ready.Task();
}

void DefaultHarborService::Connect() {
    _progress.Subscribe([this](float progress) { _loadingService.Report({.Value = progress}); }).Until(_waiting);
    _state
        .Subscribe([this](SdkState state) { _loggerService.Info(Engine::Format("[Harbor]: Loading... {0}.", state)); })
        .Until(_waiting);
    if (!_sdk.IsInitialized()) {
        const Platform::BuildSettings& settings = Platform::Settings();
        try {
            _sdk.Initialize(Utils::RichHost::IsApple() ? settings.PublisherKeyApple : settings.PublisherKeyOther,
                            false);
        } catch (...) {
            _loggerService.Error("[Harbor]: sdk is failed to initialize");
        }
    }
    _deadline = Engine::Time::Real() + MaxWaitSeconds;
    // It may have been ready before anyone asked.
    Watch();
    if (!_isInitialized) Engine::EveryFrame().Subscribe([this] { Watch(); }).Until(_waiting);
}

void DefaultHarborService::Watch() {
    if (_sdk.IsInitialized()) {
        const Platform::RemoteValues& values = _sdk.Values();
        _supportedVersion = values.SupportedVersion > 0;
        _abTestGroup = values.AbTestGroup;
        _amplitudeKey = values.AmplitudeKey;
        _amplitudeSamplingRate = values.AmplitudeSamplingRate;
        _overwriteParamsUrl = values.OverwriteParamsUrl;
        if (_crashReporter) _crashReporter->SetFeatureFlag("group", values.AbTestGroup);
        return Finish();
    }
    _state.Set(_sdk.State());
    _progress.Set(_sdk.Progress());
    if (Engine::Time::Real() < _deadline) return;
    _loggerService.Warning("[Harbor]: sdk is not ready in time. Going on without remote values...");
    _supportedVersion = true;
    Finish();
}

void DefaultHarborService::Finish() {
    _isInitialized = true;
    _waiting.Clear();
    _ready.Succeed();
}

bool DefaultHarborService::InterstitialAvailable(Text placement) const {
    return _sdk.IsInterstitialReady(std::string(placement));
}

Engine::Task<> DefaultHarborService::ShowInterstitialAsync(std::string placement) {
    const Engine::Completion<> closed;
    _sdk.ShowInterstitial(placement, [closed] { closed.Succeed(); });
    return closed.Task();
}

bool DefaultHarborService::RewardedAvailable(Text placement) const {
    return _sdk.IsRewardedReady(std::string(placement));
}

Engine::Task<bool> DefaultHarborService::ShowRewardedAsync(std::string placement) {
    const Engine::Completion<bool> earned;
    const Engine::Completion<> closed;
    _sdk.ShowRewarded(
        placement, [earned] { earned.Succeed(true); },
        [earned, closed] {
            closed.Succeed();
            earned.Succeed(false);  // too late for whoever has earned it
        });
    _rewardedClosed = closed.Task();
    return earned.Task();
}

std::string DefaultHarborService::GetLocalizedString(Text key, const std::vector<std::string>& substitutes) const {
    return _sdk.LocalizedText(std::string(key), substitutes);
}

// ---- Tracking: each call under its own name, with its arguments in order

namespace {

Any Value(std::string_view text) {
    return std::string(text);
}
Any Value(const std::optional<float>& number) {
    return number ? Any(*number) : Any();
}
Any Value(const auto& value) {
    return Any(value);
}

void Track(Platform::IPublisherSdk& sdk, const char* call, const auto&... arguments) {
    sdk.Track(call, {Value(arguments)...});
}

}

void DefaultHarborService::RequestNotificationToken() {
    Track(_sdk, "RequestNotificationToken");
}
void DefaultHarborService::TrackInterstitialOffer(Text place, Text extra) {
    Track(_sdk, "TrackInterstitialOffer", place, extra);
}
void DefaultHarborService::TrackRewardedOffer(Text place, Text extra) {
    Track(_sdk, "TrackRewardedOffer", place, extra);
}
void DefaultHarborService::LogFacebookEvent(Text name, std::optional<float> value, const Engine::AnyMap& args) {
    Track(_sdk, "LogFacebookEvent", name, value, args);
}
void DefaultHarborService::SetCrashlyticsParam(Text name, Text value) {
    Track(_sdk, "SetCrashlyticsParam", name, value);
}
void DefaultHarborService::LogFirebaseEvent(Text name, Text extra) {
    Track(_sdk, "LogFirebaseEvent", name, extra);
}
void DefaultHarborService::LogFirebaseEvent(Text name, Text parameter, const Engine::Any& value) {
    Track(_sdk, "LogFirebaseEvent", name, parameter, value);
}
void DefaultHarborService::LogFirebaseEvent(Text name, std::optional<float> value, const Engine::AnyMap& args) {
    Track(_sdk, "LogFirebaseEvent", name, value, args);
}
void DefaultHarborService::SetFirebaseUserProperty(Text key, Text value) {
    Track(_sdk, "SetFirebaseUserProperty", key, value);
}
void DefaultHarborService::TrackLevelStarted(int level) {
    Track(_sdk, "TrackLevelStarted", level);
}
void DefaultHarborService::TrackLevelStarted(Text tag, int level) {
    Track(_sdk, "TrackLevelStarted", tag, level);
}
void DefaultHarborService::TrackLevelStarted(Text tag, int level, int score, Text extra) {
    Track(_sdk, "TrackLevelStarted", tag, level, score, extra);
}
void DefaultHarborService::TrackLevelExtraStarted(Text tag, int number, Text extra1, Text extra2) {
    Track(_sdk, "TrackLevelExtraStarted", tag, number, extra1, extra2);
}
void DefaultHarborService::TrackLevelStarted(Text tag, int level, int score, Text extra, int number, Text player) {
    Track(_sdk, "TrackLevelStarted", tag, level, score, extra, number, player);
}
void DefaultHarborService::TrackLevelCompleted(int level, int score) {
    Track(_sdk, "TrackLevelCompleted", level, score);
}
void DefaultHarborService::TrackLevelCompleted(Text tag, int level, int score) {
    Track(_sdk, "TrackLevelCompleted", tag, level, score);
}
void DefaultHarborService::TrackLevelExtraCompleted(Text tag, int score, int number, Text extra1, Text extra2) {
    Track(_sdk, "TrackLevelExtraCompleted", tag, score, number, extra1, extra2);
}
void DefaultHarborService::TrackLevelCompleted(Text tag, int level, int score, Text extra) {
    Track(_sdk, "TrackLevelCompleted", tag, level, score, extra);
}
void DefaultHarborService::TrackLevelCompleted(Text tag, int level, int score, Text extra, int number, Text player) {
    Track(_sdk, "TrackLevelCompleted", tag, level, score, extra, number, player);
}
void DefaultHarborService::TrackLevelFailed(int level, int score) {
    Track(_sdk, "TrackLevelFailed", level, score);
}
void DefaultHarborService::TrackLevelFailed(Text tag, int level, int score) {
    Track(_sdk, "TrackLevelFailed", tag, level, score);
}
void DefaultHarborService::TrackLevelFailed(Text tag, int level, int score, Text extra) {
    Track(_sdk, "TrackLevelFailed", tag, level, score, extra);
}
void DefaultHarborService::TrackLevelFailed(Text tag, int level, int score, Text extra, int number, Text player) {
    Track(_sdk, "TrackLevelFailed", tag, level, score, extra, number, player);
}
void DefaultHarborService::TrackTutorialCompleted() {
    Track(_sdk, "TrackTutorialCompleted");
}
void DefaultHarborService::TrackTutorialStep(Text tutorial, Text step) {
    Track(_sdk, "TrackTutorialStep", tutorial, step);
}
void DefaultHarborService::TrackEvent(Text name) {
    Track(_sdk, "TrackEvent", name);
}
void DefaultHarborService::TrackEvent(Text name, int number) {
    Track(_sdk, "TrackEvent", name, number);
}
void DefaultHarborService::TrackEvent(Text name, int number1, int number2) {
    Track(_sdk, "TrackEvent", name, number1, number2);
}
void DefaultHarborService::TrackEvent(Text name, int number1, int number2, Text text) {
    Track(_sdk, "TrackEvent", name, number1, number2, text);
}
void DefaultHarborService::TrackEvent(Text name, int number1, int number2, int number3, Text text) {
    Track(_sdk, "TrackEvent", name, number1, number2, number3, text);
}
void DefaultHarborService::TrackEvent(Text name, Text text) {
    Track(_sdk, "TrackEvent", name, text);
}
void DefaultHarborService::TrackEvent(Text name, Text text1, Text text2) {
    Track(_sdk, "TrackEvent", name, text1, text2);
}
void DefaultHarborService::TrackEvent(Text name, int number, Text text1, Text text2) {
    Track(_sdk, "TrackEvent", name, number, text1, text2);
}
void DefaultHarborService::TrackEvent(Text name, int number1, int number2, Text text1, Text text2) {
    Track(_sdk, "TrackEvent", name, number1, number2, text1, text2);
}
void DefaultHarborService::TrackTagEvent(Text name, Text tag, int number1, int number2, Text text1, Text text2) {
    Track(_sdk, "TrackTagEvent", name, tag, number1, number2, text1, text2);
}
void DefaultHarborService::TrackItem(Text item) {
    Track(_sdk, "TrackItem", item);
}
void DefaultHarborService::TrackScreen(Text screen) {
    Track(_sdk, "TrackScreen", screen);
}
void DefaultHarborService::TrackClick(Text screen, Text element) {
    Track(_sdk, "TrackClick", screen, element);
}
void DefaultHarborService::TrackSoftIncome(int amount, int total, Text place, Text extra) {
    Track(_sdk, "TrackSoftIncome", amount, total, place, extra);
}
void DefaultHarborService::TrackSoftOutcome(int amount, int total, Text place, Text extra) {
    Track(_sdk, "TrackSoftOutcome", amount, total, place, extra);
}
void DefaultHarborService::TrackHardIncome(int amount, int total, Text place, Text extra) {
    Track(_sdk, "TrackHardIncome", amount, total, place, extra);
}
void DefaultHarborService::TrackHardOutcome(int amount, int total, Text place, Text extra) {
    Track(_sdk, "TrackHardOutcome", amount, total, place, extra);
}
void DefaultHarborService::TrackApplicationLoaded() {
    Track(_sdk, "TrackApplicationLoaded");
}
void DefaultHarborService::TrackEventWithoutInit(Text name, Text parameter) {
    Track(_sdk, "TrackEventWithoutInit", name, parameter);
}
// The receipt proves a payment: it stays on the device.
void DefaultHarborService::TrackPurchase(const Platform::PlatformProduct& product) {
    Track(_sdk, "TrackPurchase", product.Id, product.Price, product.Currency, product.TransactionId);
}
void DefaultHarborService::StartFpsTag(Text tag) {
    Track(_sdk, "StartFpsTag", tag);
}
void DefaultHarborService::EndFpsTag(Text tag) {
    Track(_sdk, "EndFpsTag", tag);
}
void DefaultHarborService::StartTimeFpsTag(Text tag, float seconds) {
    Track(_sdk, "StartTimeFpsTag", tag, seconds);
}
}
