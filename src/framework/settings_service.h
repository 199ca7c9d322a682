#pragma once

#include "engine/core/enum.h"
#include "engine/core/stream.h"

namespace Lumo {

enum class LocaleType { En, Ru, Fr, Ge, Pt, Es };
ENUM_NAMES(LocaleType, En, Ru, Fr, Ge, Pt, Es)

// Developer overrides of how advertisements and local purchases end.
enum class AdsType { Default, Success, Failure };
ENUM_NAMES(AdsType, Default, Success, Failure)
enum class PurchaseType { Default, Success, Failure };
ENUM_NAMES(PurchaseType, Default, Success, Failure)

// The switches of this device. Each set is stored and published, also when the value stays the same.
struct ISettingsService {
    virtual ~ISettingsService() = default;
    virtual Engine::Stream<ISettingsService*>& UpdateListener() = 0;

    virtual bool SoundsEnabled() const = 0;
    virtual void SetSoundsEnabled(bool isEnabled) = 0;
    virtual bool MusicEnabled() const = 0;
    virtual void SetMusicEnabled(bool isEnabled) = 0;
    virtual bool VibrationEnabled() const = 0;
    virtual void SetVibrationEnabled(bool isEnabled) = 0;
    virtual bool NotifyEnabled() const = 0;
    virtual void SetNotifyEnabled(bool isEnabled) = 0;
    virtual LocaleType Locale() const = 0;
    virtual void SetLocale(LocaleType locale) = 0;
    virtual AdsType Ads() const = 0;
    virtual void SetAds(AdsType ads) = 0;
    virtual PurchaseType Purchase() const = 0;
    virtual void SetPurchase(PurchaseType purchase) = 0;
};

}
