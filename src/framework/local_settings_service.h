#pragma once

#include "framework/bootstrap_service.h"
#include "framework/settings_service.h"

namespace Lumo {

struct ILoggerService;
class IStorageService;

class LocalSettingsService final : public ISettingsService, public IBootstrapService {
public:
    LocalSettingsService(IStorageService& storageService, ILoggerService& loggerService);

    Engine::Stream<ISettingsService*>& UpdateListener() override { return _updated; }
    bool SoundsEnabled() const override { return _hasSounds; }
    void SetSoundsEnabled(bool isEnabled) override;
    bool MusicEnabled() const override { return _hasMusic; }
    void SetMusicEnabled(bool isEnabled) override;
    bool VibrationEnabled() const override { return _hasVibration; }
    void SetVibrationEnabled(bool isEnabled) override;
    bool NotifyEnabled() const override { return _hasNotify; }
    void SetNotifyEnabled(bool isEnabled) override;
    LocaleType Locale() const override { return _locale; }
    void SetLocale(LocaleType locale) override;
    AdsType Ads() const override { return _ads; }
    void SetAds(AdsType ads) override;
    PurchaseType Purchase() const override { return _purchase; }
    void SetPurchase(PurchaseType purchase) override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(InitializeLevelType::Essential); }

private:
    template <class T, class Stored>
    void Set(T& member, T value, const char* key, Stored stored);

    IStorageService& _storageService;
    ILoggerService& _loggerService;
    Engine::Subject<ISettingsService*> _updated;
    bool _hasSounds = true;
    bool _hasMusic = true;
    bool _hasVibration = false;
    bool _hasNotify = false;
    LocaleType _locale = LocaleType::En;
    AdsType _ads = AdsType::Default;
    PurchaseType _purchase = PurchaseType::Default;
    bool _isInitialized = false;
};

namespace LocaleTypeExtensions {
std::string AsString(LocaleType locale);  // "en"
}

}
