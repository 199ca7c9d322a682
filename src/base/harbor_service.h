/*
 * Puts what the game asks of the publisher's SDK, and what it reports to it, behind one abstract
 * class. The remote values are meaningful only once the SDK is ready, so RootBehaviour asks for
 * the supported version after the bootstrap. Advertisements are awaited, while the tracking and
 * logging calls return nothing, so a caller never learns from them whether a report has arrived.
 * Many reports are overloads told apart only by the types and number of their arguments.
 */
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/any.h"
#include "engine/core/stream.h"
#include "platform/publisher_sdk.h"

namespace Platform {
// Declared only, which is enough for a reference; whoever calls TrackPurchase needs the full type.
struct PlatformProduct;
}

namespace Tavren::Services {

// The publisher's SDK: remote values, advertisements, consent, support, and what it wants to be told about the game.
struct IHarborService {
    using Text = std::string_view;

    virtual ~IHarborService() = default;
    // Both listeners return references, so the streams stay with the service and a subscriber must
    // not outlive it unawares.
    virtual Engine::Stream<Platform::SdkState>& StateListener() = 0;
    virtual Engine::Stream<float>& ProgressListener() = 0;  // of the start-up, 0 to 1

    virtual bool PremiumEnabled() const = 0;  // free of advertisements
    virtual void EnablePremium() = 0;
    virtual void DisablePremium() = 0;

    // Remote values, copied once, when the SDK is ready.
    virtual bool SupportedVersion() const = 0;
    // No value means that none was given, which is not the same as an empty text.
    virtual std::optional<std::string> AbTestGroup() const = 0;
    virtual std::optional<std::string> AmplitudeKey() const = 0;
    virtual float AmplitudeSamplingRate() const = 0;
    virtual std::optional<std::string> OverwriteParamsUrl() const = 0;

    virtual bool InterstitialAvailable(Text placement) const = 0;
    // Takes a string where the query above takes a view: the task may go on after the caller's
    // text is gone, and a view would then point at nothing.
    virtual Engine::Task<> ShowInterstitialAsync(std::string placement) = 0;
    virtual bool RewardedAvailable(Text placement) const = 0;
    // True as soon as the reward is earned, while the advertisement is still shown; false when it was left early.
    virtual Engine::Task<bool> ShowRewardedAsync(std::string placement) = 0;
    // For whoever has to wait until the advertisement is off the screen. ShowRewardedAsync may
    // return true before that, so the reward can be given at once and the next step held back
    // until this completes.
    virtual Engine::Task<> RewardedClosedAsync() = 0;

    virtual std::string PrivacyPolicyLink() const = 0;
    virtual void OpenSupportPage(Text extra) = 0;
    virtual bool ShowRateAppPopup() = 0;
    virtual bool ShowCustomRateAppPopup(int rating) = 0;
    virtual void GrantGdprConsent() = 0;
    virtual void RevokeGdprConsent() = 0;
    // Has three answers: yes, no and not known. Test for a value first, as an optional that holds
    // false still counts as true in a plain condition.
    virtual std::optional<bool> GdprApplicable() const = 0;
    virtual int GetGdprStatus() const = 0;
    virtual void RequestNotificationToken() = 0;
    // A default argument is taken from the static type of the call, so an override that states
    // another one would behave differently when called through this interface.
    virtual std::string GetLocalizedString(Text key, const std::vector<std::string>& substitutes = {}) const = 0;

    virtual void TrackInterstitialOffer(Text place, Text extra) = 0;
    virtual void TrackRewardedOffer(Text place, Text extra) = 0;
    // No value and a value of 0 are different reports.
    virtual void LogFacebookEvent(Text name, std::optional<float> value, const Engine::AnyMap& args) = 0;
    virtual void SetCrashlyticsParam(Text name, Text value) = 0;
    virtual void LogFirebaseEvent(Text name, Text extra) = 0;
    // The second argument chooses between the forms with three: a text picks this one, a number or
    // nullopt the one with a map of arguments.
    virtual void LogFirebaseEvent(Text name, Text parameter, const Engine::Any& value) = 0;
    virtual void LogFirebaseEvent(Text name, std::optional<float> value, const Engine::AnyMap& args) = 0;
    virtual void SetFirebaseUserProperty(Text key, Text value) = 0;

    virtual void TrackLevelStarted(int level) = 0;
    virtual void TrackLevelStarted(Text tag, int level) = 0;
    virtual void TrackLevelStarted(Text tag, int level, int score, Text extra) = 0;
    virtual void TrackLevelExtraStarted(Text tag, int number, Text extra1, Text extra2) = 0;
    virtual void TrackLevelStarted(Text tag, int level, int score, Text extra, int number, Text player) = 0;
    // Level comes before score. Both are int, so swapping them compiles: (3, 1200) is level 3 with
    // a score of 1200.
    virtual void TrackLevelCompleted(int level, int score) = 0;
    virtual void TrackLevelCompleted(Text tag, int level, int score) = 0;
    // Here the score follows the tag and the number comes after it, unlike the longest form of
    // TrackLevelCompleted, where the number stands behind the extra text.
    virtual void TrackLevelExtraCompleted(Text tag, int score, int number, Text extra1, Text extra2) = 0;
    virtual void TrackLevelCompleted(Text tag, int level, int score, Text extra) = 0;
    virtual void TrackLevelCompleted(Text tag, int level, int score, Text extra, int number, Text player) = 0;
    virtual void TrackLevelFailed(int level, int score) = 0;
    virtual void TrackLevelFailed(Text tag, int level, int score) = 0;
    virtual void TrackLevelFailed(Text tag, int level, int score, Text extra) = 0;
    virtual void TrackLevelFailed(Text tag, int level, int score, Text extra, int number, Text player) = 0;

    virtual void TrackTutorialCompleted() = 0;
    virtual void TrackTutorialStep(Text tutorial, Text step) = 0;

    virtual void TrackEvent(Text name) = 0;
    // A float passed as a number is cut to an int without an error: 2.7f arrives as 2.
    virtual void TrackEvent(Text name, int number) = 0;
    virtual void TrackEvent(Text name, int number1, int number2) = 0;
    virtual void TrackEvent(Text name, int number1, int number2, Text text) = 0;
    virtual void TrackEvent(Text name, int number1, int number2, int number3, Text text) = 0;
    virtual void TrackEvent(Text name, Text text) = 0;
    virtual void TrackEvent(Text name, Text text1, Text text2) = 0;
    virtual void TrackEvent(Text name, int number, Text text1, Text text2) = 0;
    virtual void TrackEvent(Text name, int number1, int number2, Text text1, Text text2) = 0;
    virtual void TrackTagEvent(Text name, Text tag, int number1, int number2, Text text1, Text text2) = 0;
    virtual void TrackItem(Text item) = 0;
    virtual void TrackScreen(Text screen) = 0;
    virtual void TrackClick(Text screen, Text element) = 0;

    // The place and extra left out are empty views whose data() is null, and no view promises a
    // closing zero, so an implementation that needs a C string has to make a copy first.
    virtual void TrackSoftIncome(int amount, int total, Text place = {}, Text extra = {}) = 0;
    virtual void TrackSoftOutcome(int amount, int total, Text place = {}, Text extra = {}) = 0;
    virtual void TrackHardIncome(int amount, int total, Text place = {}, Text extra = {}) = 0;
    virtual void TrackHardOutcome(int amount, int total, Text place = {}, Text extra = {}) = 0;

    virtual void TrackApplicationLoaded() = 0;
    virtual void TrackEventWithoutInit(Text name, Text parameter) = 0;
    virtual void TrackPurchase(const Platform::PlatformProduct& product) = 0;

    // Spans over which the frame rate is measured.
    virtual void StartFpsTag(Text tag) = 0;
    // The tag is all that ties an end to its start, so both calls need the same text.
    virtual void EndFpsTag(Text tag) = 0;
    // The length is handed over at the start, in seconds.
    virtual void StartTimeFpsTag(Text tag, float seconds) = 0;
};

}
