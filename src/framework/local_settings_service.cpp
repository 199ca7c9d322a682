/*
 * Keeps the settings in the store as well as in memory. InitializeAsync reads them in at the
 * start, and from then on each setter changes the member, tells the listeners and starts a write.
 * Switches are stored as bool and enums as the text of their name.
 */
#include "framework/local_settings_service.h"

#include "engine/core/text.h"
#include "framework/logger_service.h"
#include "framework/storage_service.h"
#include "platform/build_settings.h"

namespace Lumo {

namespace {
// The keys under which values already lie on devices: with a changed key the old value is no
// longer found and the setting falls back to its default.
constexpr const char* SoundsKey = "lumo.settings.sounds";
constexpr const char* MusicKey = "lumo.settings.music";
constexpr const char* VibrationKey = "lumo.settings.vibration";
constexpr const char* NotifyKey = "lumo.settings.notify";
constexpr const char* LocaleKey = "lumo.settings.locale";
constexpr const char* AdsKey = "lumo.settings.ads";
constexpr const char* PurchaseKey = "lumo.settings.purchase";
}

LocalSettingsService::LocalSettingsService(IStorageService& storageService, ILoggerService& loggerService)
    : _storageService(storageService), _loggerService(loggerService) {}

// T is the member's type and Stored what goes to the store. They differ for enums: LocaleType::En
// is kept in memory, but "En" is written.
template <class T, class Stored>
void LocalSettingsService::SetAndStore(T& member, T value, const char* key, Stored stored) {
    Set(member, value);
    // Started and not awaited, so the setter returns without waiting for the write. Listeners have
    // been told by then.
    Engine::Start(_storageService.SetAsync(key, std::move(stored)));
}

void LocalSettingsService::SetSoundsEnabled(bool isEnabled) {
    SetAndStore(_hasSounds, isEnabled, SoundsKey, isEnabled);
}
void LocalSettingsService::SetMusicEnabled(bool isEnabled) {
    SetAndStore(_hasMusic, isEnabled, MusicKey, isEnabled);
}
void LocalSettingsService::SetVibrationEnabled(bool isEnabled) {
    SetAndStore(_hasVibration, isEnabled, VibrationKey, isEnabled);
}
void LocalSettingsService::SetNotifyEnabled(bool isEnabled) {
    SetAndStore(_hasNotify, isEnabled, NotifyKey, isEnabled);
}
void LocalSettingsService::SetLocale(LocaleType locale) {
    SetAndStore(_locale, locale, LocaleKey, Engine::EnumText(locale));
}
void LocalSettingsService::SetAds(AdsType ads) {
    SetAndStore(_ads, ads, AdsKey, Engine::EnumText(ads));
}
void LocalSettingsService::SetPurchase(PurchaseType purchase) {
    SetAndStore(_purchase, purchase, PurchaseKey, Engine::EnumText(purchase));
}

Engine::Task<> LocalSettingsService::InitializeAsync() {
    _loggerService.Info("[Settings]: Bootstrapping settings service...");
    const bool isApple = Platform::Settings().Device == Platform::DeviceType::Iphone;
    // Written straight to the members and not through Set: loading tells no listeners and writes
    // nothing back.
    _hasSounds = co_await _storageService.GetAsync(SoundsKey, true);
    _hasMusic = co_await _storageService.GetAsync(MusicKey, true);
    // With nothing stored, vibration is on for iPhones and off elsewhere, unlike the base class,
    // where it starts off.
    _hasVibration = co_await _storageService.GetAsync(VibrationKey, isApple);
    _hasNotify = co_await _storageService.GetAsync(NotifyKey, false);
    // The default is the enum's name as text, just as SetLocale stores it. Renaming an enumerator
    // would leave the old name in the store.
    _locale = Engine::ParseEnum<LocaleType>(co_await _storageService.GetAsync(LocaleKey, std::string("En")));
    _ads = Engine::ParseEnum<AdsType>(co_await _storageService.GetAsync(AdsKey, std::string("Default")));
    _purchase = Engine::ParseEnum<PurchaseType>(co_await _storageService.GetAsync(PurchaseKey, std::string("Default")));
    // Set last, so Initialized stays false while values are still being read, or if a read throws.
    _isInitialized = true;
}

// The stored form is "En"; this lower-case "en" is for other uses and isn't what InitializeAsync
// reads.
std::string LocaleTypeExtensions::AsString(LocaleType locale) {
    return Engine::ToLower(Engine::EnumText(locale));
}

}
