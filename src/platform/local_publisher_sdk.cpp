/*
 * Plays the part of a publisher's service with what the program has itself. Initialize starts a
 * count over frames, and its last step copies the remote values from the build settings and makes
 * the state Ready; until then no advertisement is ready and the need for consent is unknown.
 * Premium is kept in the device preferences, the screens are opened elsewhere, and what they are
 * asked to show goes through Track into the event file.
 */
#include "platform/local_publisher_sdk.h"

#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "platform/advertisement_screen.h"
#include "platform/application.h"
#include "platform/build_settings.h"
#include "platform/consent.h"
#include "platform/device_preferences.h"
#include "platform/event_file.h"
#include "platform/rate_screen.h"
#include "platform/system_dialog.h"

namespace Platform {

namespace {

constexpr float ProgressPerFrame = 0.2f;
const std::string premiumKey = "platform.premium";

}

LocalPublisherSdk::LocalPublisherSdk(std::filesystem::path trackingFile)
    : _tracking(std::make_unique<EventFile>(std::move(trackingFile))) {}

// Defined here, where EventFile is a complete type; the unique_ptr couldn't delete it from the
// header.
LocalPublisherSdk::~LocalPublisherSdk() = default;

void LocalPublisherSdk::Initialize(const std::string&, bool) {
    // A second call changes nothing, so progress never starts over.
    if (_state != SdkState::NotStarted) return;
    _state = SdkState::Connecting;
    _steps = Engine::EveryFrame().Subscribe([this] { Step(); });
}

void LocalPublisherSdk::Step() {
    // Five frames in all: 0.2 and 0.4 are Connecting, 0.6 and 0.8 LoadingValues, and at 1.0 the
    // rest of the method runs once.
    _progress = std::min(1.0f, _progress + ProgressPerFrame);
    _state = _progress < 0.5f ? SdkState::Connecting : SdkState::LoadingValues;
    if (_progress < 1.0f) return;
    const BuildSettings& settings = Settings();
    // Who is in no group is in this one.
    const std::string group = settings.AbTestGroup.empty() ? "default" : settings.AbTestGroup;
    // Filled before the state becomes Ready, so whoever waits for IsInitialized never sees empty
    // values.
    _values = {settings.SupportedVersion, group, settings.AmplitudeKey, settings.AmplitudeSamplingRate,
               settings.OverwriteParamsUrl};
    _state = SdkState::Ready;
    _steps.Clear();
}

bool LocalPublisherSdk::IsPremium() const {
    // No entry reads as 0, which is not premium.
    return DevicePreferences().GetInteger(premiumKey) != 0;
}
void LocalPublisherSdk::SetPremium(bool isPremium) {
    DevicePreferences().SetInteger(premiumKey, isPremium);
    DevicePreferences().Save();
}

bool LocalPublisherSdk::IsInterstitialReady(const std::string& placement) const {
    // Premium takes away interstitials only; rewarded advertisements stay on offer.
    return IsRewardedReady(placement) && !IsPremium();
}
bool LocalPublisherSdk::IsRewardedReady(const std::string&) const {
    return IsInitialized() && !AdvertisementScreen::IsOpen();
}

void LocalPublisherSdk::ShowInterstitial(const std::string& placement, std::function<void()> closed) {
    Track("ShowInterstitial", {placement});
    AdvertisementScreen::Open(std::move(closed));
}
void LocalPublisherSdk::ShowRewarded(const std::string& placement, std::function<void()> earned,
                                     std::function<void()> closed) {
    Track("ShowRewarded", {placement});
    AdvertisementScreen::Open(std::move(closed), std::move(earned));
}

std::optional<bool> LocalPublisherSdk::IsConsentNeeded() const {
    if (!IsInitialized()) return std::nullopt;
    return Settings().ConsentApplies;
}
int LocalPublisherSdk::ConsentStatus() const {
    return int(PlayerConsent());
}
void LocalPublisherSdk::GrantConsent() {
    SetPlayerConsent(Consent::Granted);
}
void LocalPublisherSdk::RevokeConsent() {
    SetPlayerConsent(Consent::Revoked);
    SystemDialog::Open(
        {.Title = "Consent withdrawn", .Message = "From now on nothing is written down about how you play."});
}

std::string LocalPublisherSdk::PrivacyPolicyLink() const {
    return Settings().PrivacyPolicyLink;
}

void LocalPublisherSdk::OpenSupportPage(const std::string& extra) {
    Application::OpenSupportPage(extra);
}

bool LocalPublisherSdk::ShowRatePopup(int rating) {
    // The answer comes after this method has returned, through a callback that holds this, so the
    // object must still exist then.
    RateScreen::Open(rating, [this](int stars) { Track("RateApp", {stars}); });
    return true;
}

std::string LocalPublisherSdk::LocalizedText(const std::string& key,
                                             const std::vector<std::string>& substitutes) const {
    // The key itself is the text: "Level {0} of {1}" with "3" and "9" becomes "Level 3 of 9".
    std::string text = key;
    for (std::size_t i = 0; i < substitutes.size(); ++i)
        text = Engine::Replace(std::move(text), "{" + std::to_string(i) + "}", substitutes[i]);
    return text;
}

void LocalPublisherSdk::Track(const std::string& call, const Engine::AnyList& arguments) {
    if (PlayerConsent() != Consent::Revoked) _tracking->Write(call, {{"arguments", arguments}});
}

}
