/*
 * Declares the pilot service that runs against the player's real data. It works on the user,
 * parameter, localization, roulette, hunt and analytics services handed to its constructor, and
 * its own fields are nothing but references to them. It therefore holds no pilot of its own
 * between calls.
 */
#pragma once

#include "services/garage/pilot_service.h"

namespace Lumo {
class IAnalyticsService;
struct ILocalizationService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IHuntService;
struct IRouletteService;

class DefaultPilotService final : public IPilotService {
public:
    DefaultPilotService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                        Lumo::ILocalizationService& localizationService, IRouletteService& rouletteService,
                        IHuntService& huntService, Lumo::IAnalyticsService& analyticsService);

    Engine::Ready<int> LevelUpAvailableCountAsync() override;
    Engine::Ready<PilotPtr> CurrentAsync() override;
    Engine::Ready<PilotPtr> UpgradeAsync(Models::List<Models::RouletteItemContext> rewards) override;
    Engine::Ready<PilotPtr> ApplySurfaceAsync(PilotPtr pilot,
                                              Models::Shared<Models::BoxSurfaceRewardResult> surface) override;
    Engine::Ready<PilotPtr> ApplyUltraNitroAsync(PilotPtr pilot) override;

private:
    Engine::Ready<> UpdateRouletteAvailableAsync(bool isAvailable);

    /* The services are held by reference and not owned, so each must outlive this object. The
       references also mean that an instance can't be assigned to another. */
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::ILocalizationService& _localizationService;
    IRouletteService& _rouletteService;
    IHuntService& _huntService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
