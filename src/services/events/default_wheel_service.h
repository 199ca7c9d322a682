/*
 * Declares the fortune wheel service behind IWheelService, which lists the prizes, turns a wheel
 * value into a reward and grants a reward with or without a price.
 */
#pragma once

#include "model/collectable.h"
#include "services/events/wheel_service.h"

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

    Engine::Ready<bool> TryCompleteNextSpinAsync(int price, Models::Shared<Models::EventReward> reward) override;
    Engine::Ready<Models::Shared<Models::EventReward>> ToEventRewardAsync(
        Models::Shared<Models::WheelRewardValue> value) override;
    Engine::Ready<Models::List<Models::EventReward>> PreviewListAsync() override;
    Engine::Ready<Models::List<Models::EventReward>> RewardsListAsync() override;
    Engine::Ready<> ApplyRewardAsync(Models::Shared<Models::EventReward> reward) override;

private:
    // Those with a reward, for the player's cups.
    Models::List<Models::WheelValuePool> AvailablePools() const;
    // The player is the state to build on, with a price already taken off; the price itself is
    // passed just for the analytics report.
    Engine::Ready<> GrantAsync(Models::Shared<Models::Properties> player, Models::Shared<Models::EventReward> reward,
                               std::optional<Models::Collectable> price = {});

    // Held by reference and not owned, so the four services must outlive this one.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    ICarService& _carService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
