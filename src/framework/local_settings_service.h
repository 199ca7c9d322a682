/*
 * Adds storage to the settings held in memory: the setters are overridden to write as well, while
 * getters and listeners come from the base class.
 */
#pragma once

#include <string>

#include "framework/bootstrap_service.h"
#include "framework/ephemeral_settings_service.h"

namespace Lumo {

struct ILoggerService;
class IStorageService;

// Writes each change to the store at once.
class LocalSettingsService final : public EphemeralSettingsService, public IBootstrapService {
public:
    LocalSettingsService(IStorageService& storageService, ILoggerService& loggerService);

    void SetSoundsEnabled(bool isEnabled) override;
    void SetMusicEnabled(bool isEnabled) override;
    void SetVibrationEnabled(bool isEnabled) override;
    void SetNotifyEnabled(bool isEnabled) override;
    void SetLocale(LocaleType locale) override;
    void SetAds(AdsType ads) override;
    void SetPurchase(PurchaseType purchase) override;

    Engine::Task<> InitializeAsync() override;
    // Until this is true the getters may still give the base class's defaults instead of the
    // stored values.
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(InitializeLevelType::Essential); }

private:
    // Defined in the source file, so it can be used only there.
    template <class T, class Stored>
    void SetAndStore(T& member, T value, const char* key, Stored stored);

    // Held by reference: the store and the logger must outlive this service.
    IStorageService& _storageService;
    ILoggerService& _loggerService;
    bool _isInitialized = false;
};

namespace LocaleTypeExtensions {
std::string AsString(LocaleType locale);  // "en"
}

}
