/*
 * Declares a roulette service that works entirely through four services held by reference: the
 * user's data, the parameters, the virtual clock and analytics. It has no data members besides
 * these references, so nothing about a spin is cached in the object itself. The private methods
 * hand out the shared index, wrapper and level records for the public ones, and SaveAsync takes an
 * index to be saved.
 */
#pragma once

#include "services/roulette/roulette_service.h"

namespace Lumo {
class IAnalyticsService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IVirtualTimeService;

class DefaultRouletteService final : public IRouletteService {
public:
    /* The arguments are kept as references, not copied, so all four services must outlive this
       object. */
    DefaultRouletteService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                           IVirtualTimeService& timeService, Lumo::IAnalyticsService& analyticsService);

    Engine::Ready<> AccelerateNextSpinAsync() override;
    Engine::Ready<> ApplySpinAsync() override;
    Engine::Ready<> SpendDumbbellsAsync() override;
    Engine::Ready<Models::List<Models::RouletteItemContext>> ListAsync() override;
    Engine::Ready<Models::List<Models::RouletteItemContext>> RewardsAsync() override;
    Engine::Ready<bool> TryCompleteNextSpinAsync(int amount) override;
    Engine::Ready<bool> HasEnoughAsync() override;
    Engine::Ready<bool> CanSpinAsync() override;
    Engine::Ready<Models::CompositeCollectable> SpinCostAsync() override;
    Engine::Ready<> RefreshFreeSpinAsync() override;
    Engine::Ready<> SpendFreeSpinAsync() override;
    Engine::Ready<Engine::Duration> FreeSpinTimeLeft() override;
    Engine::Ready<> RefreshSkipTimerAsync() override;
    Engine::Ready<Engine::Duration> SkipTimerTimeLeft() override;

private:
    Models::Shared<Models::RouletteIndex> Index() const;
    Models::Shared<Models::RouletteWrapper> Params() const;
    Models::Shared<Models::RouletteLevel> CurrentLevel() const;
    Engine::Ready<> SaveAsync(Models::Shared<Models::RouletteIndex> index);

    /* Not owned; being references, they can't be null or be exchanged later. */
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IVirtualTimeService& _timeService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
