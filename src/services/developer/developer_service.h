#pragma once

namespace Tavren::Services {

// Switches of the developer panel, kept in the key-value store.
struct IDeveloperService {
    virtual ~IDeveloperService() = default;
    virtual bool AdsEnabled() const = 0;
    virtual void SetAdsEnabled(bool isEnabled) = 0;
    virtual bool RaceInfoEnabled() const = 0;
    virtual void SetRaceInfoEnabled(bool isEnabled) = 0;
};

}
