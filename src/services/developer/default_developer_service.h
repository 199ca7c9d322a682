/*
 * Declares the store-backed developer switches, each a getter and setter pair over one key.
 */
#pragma once

#include "services/developer/developer_service.h"

namespace Lumo {
class IStorageService;
}

namespace Tavren::Services {

class DefaultDeveloperService final : public IDeveloperService {
public:
    explicit DefaultDeveloperService(Lumo::IStorageService& storageService) : _storageService(storageService) {}

    bool AdsEnabled() const override;
    void SetAdsEnabled(bool isEnabled) override;
    bool RaceInfoEnabled() const override;
    void SetRaceInfoEnabled(bool isEnabled) override;

private:
    /* Not owned, and has to outlive this object, since the getters and setters all go to it. */
    Lumo::IStorageService& _storageService;
};

}
