/*
 * Declares the virtual ads service that works on the player record held by the user service; it
 * keeps plain references to both services, so they must outlive it.
 */
#pragma once

#include "engine/core/clock.h"
#include "services/analytics/virtual_ads_service.h"

namespace Lumo {
struct IUserService;
}

namespace Tavren::Services {

struct IVirtualTimeService;

class LocalVirtualAdsService final : public IVirtualAdsService {
public:
    LocalVirtualAdsService(Lumo::IUserService& userService, IVirtualTimeService& timeService)
        : _userService(userService), _timeService(timeService) {}
    Engine::Ready<Models::Shared<Models::Properties>> RefreshAdsIndicesAsync() override;

private:
    Lumo::IUserService& _userService;
    IVirtualTimeService& _timeService;
};

}
