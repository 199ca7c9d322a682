/*
 * Declares the wheel implementation on top of user data, parameters, cars and analytics. Its only
 * data members are references to those services, so it holds no spin or reward between calls
 * itself.
 */
#pragma once

#include "model/collectable.h"
#include "roulette/wheel_service.h"

namespace Lumo {
class IAnalyticsService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct ICarService;

class DefaultWheelService final : public IWheelService {
public:
    DefaultWheelService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService, ICarService& carService,
                        Lumo::IAnalyticsService& analyticsService);

    Engine::Task<bool> TryCompleteNextSpinAsync(int price, Models::Shared<Models::EventReward> reward) override;
    Engine::Task<Models::Shared<Models::EventReward>> ToEventRewardAsync(
        Models::Shared<Models::WheelRewardValue> value) override;
    Engine::Task<Models::List<Models::EventReward>> PreviewListAsync() override;
    Engine::Task<Models::List<Models::EventReward>> RewardsListAsync() override;
    Engine::Task<> ApplyRewardAsync(Models::Shared<Models::EventReward> reward) override;

private:
    // Those with a reward, for the player's cups.
    Models::List<Models::WheelValuePool> AvailablePools() const;
    // The price is an empty optional unless a caller passes one, so a grant that costs nothing can
    // leave it out.
    Engine::Task<> GrantAsync(Models::Shared<Models::Properties> player, Models::Shared<Models::EventReward> reward,
                              std::optional<Models::Collectable> price = {});

    // Not owned; the services have to live longer than this object.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    ICarService& _carService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
