/*
 * Declares the roulette implementation on top of user data, parameters, time and analytics. It has
 * no data members besides the references to those four services, so whatever must last from one
 * call to the next has to be kept behind them. The public operations all return tasks and have to
 * be awaited.
 */
#pragma once

#include "roulette/roulette_service.h"

namespace Lumo {
class IAnalyticsService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IVirtualTimeService;

class DefaultRouletteService final : public IRouletteService {
public:
    DefaultRouletteService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                           IVirtualTimeService& timeService, Lumo::IAnalyticsService& analyticsService);

    Engine::Task<> AccelerateNextSpinAsync() override;
    Engine::Task<> ApplySpinAsync() override;
    Engine::Task<> SpendDumbbellsAsync() override;
    Engine::Task<Models::List<Models::RouletteItemContext>> ListAsync() override;
    Engine::Task<Models::List<Models::RouletteItemContext>> RewardsAsync() override;
    Engine::Task<bool> TryCompleteNextSpinAsync(int amount) override;
    Engine::Task<bool> HasEnoughAsync() override;
    Engine::Task<bool> CanSpinAsync() override;
    Engine::Task<Models::CompositeCollectable> SpinCostAsync() override;
    Engine::Task<> RefreshFreeSpinAsync() override;
    Engine::Task<> SpendFreeSpinAsync() override;
    Engine::Task<Engine::Duration> FreeSpinTimeLeft() override;
    Engine::Task<> RefreshSkipTimerAsync() override;
    Engine::Task<Engine::Duration> SkipTimerTimeLeft() override;

private:
    /* These three lookups are const and return directly, without a task; SaveAsync is the private
       step that has to be awaited. */
    Models::Shared<Models::RouletteIndex> Index() const;
    Models::Shared<Models::RouletteWrapper> Params() const;
    Models::Shared<Models::RouletteLevel> CurrentLevel() const;
    Engine::Task<> SaveAsync(Models::Shared<Models::RouletteIndex> index);

    /* Borrowed, not owned: the four services must outlive this object and any of its tasks still
       running. */
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IVirtualTimeService& _timeService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
