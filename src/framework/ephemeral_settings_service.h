/*
 * Holds the settings as plain members and tells listeners when one is set. Each setter goes
 * through Set, which derived classes can call too when they add something to a change, such as
 * storing it. The getters just read the member.
 */
#pragma once

#include "framework/settings_service.h"

namespace Lumo {

// Keeps the switches in memory, and no longer than that.
class EphemeralSettingsService : public ISettingsService {
public:
    Engine::Stream<ISettingsService*>& UpdateListener() override { return _updated; }
    bool SoundsEnabled() const override { return _hasSounds; }
    void SetSoundsEnabled(bool isEnabled) override { Set(_hasSounds, isEnabled); }
    bool MusicEnabled() const override { return _hasMusic; }
    void SetMusicEnabled(bool isEnabled) override { Set(_hasMusic, isEnabled); }
    bool VibrationEnabled() const override { return _hasVibration; }
    void SetVibrationEnabled(bool isEnabled) override { Set(_hasVibration, isEnabled); }
    bool NotifyEnabled() const override { return _hasNotify; }
    void SetNotifyEnabled(bool isEnabled) override { Set(_hasNotify, isEnabled); }
    LocaleType Locale() const override { return _locale; }
    void SetLocale(LocaleType locale) override { Set(_locale, locale); }
    AdsType Ads() const override { return _ads; }
    void SetAds(AdsType ads) override { Set(_ads, ads); }
    PurchaseType Purchase() const override { return _purchase; }
    void SetPurchase(PurchaseType purchase) override { Set(_purchase, purchase); }

protected:
    template <class T>
    void Set(T& member, T value) {
        // Assigned before the signal, so that a listener that reads the service sees the new
        // value. The signal goes out even if the value is the same as before.
        member = value;
        _updated.Emit(this);
    }

    // These values hold until a setter or a derived class replaces them. A write straight to a
    // member tells no listener.
    bool _hasSounds = true;
    bool _hasMusic = true;
    bool _hasVibration = false;
    bool _hasNotify = false;
    LocaleType _locale = LocaleType::En;
    AdsType _ads = AdsType::Default;
    PurchaseType _purchase = PurchaseType::Default;

private:
    // Private, so that derived classes signal through Set and can't forget the assignment.
    Engine::Subject<ISettingsService*> _updated;
};

}
