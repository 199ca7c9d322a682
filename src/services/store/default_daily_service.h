/*
 * Declares the service that rolls, lists and sells the daily deals. The deals and the time of
 * their roll live in the player's record; the object itself keeps only which deal objects were
 * handed out and which one is reserved. Both are lost when the game ends, so ListAsync has to run
 * again before Reserve or ApplyAsync can accept a deal of today.
 */
#pragma once

#include "model/collectable.h"
#include "services/store/daily_service.h"

namespace Lumo {
struct IAdsService;
class IAnalyticsService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct IUserService;
}

namespace Tavren::Services {

struct ICarService;
struct ICollectablesService;
struct IVirtualTimeService;

class DefaultDailyService final : public IDailyService {
public:
    DefaultDailyService(IVirtualTimeService& timeService, Lumo::IUserService& userService,
                        Lumo::IParamsService& paramsService, Lumo::ILoggerService& loggerService,
                        Lumo::ISerializeService& serializeService, Lumo::IAnalyticsService& analyticsService,
                        ICarService& carService, ICollectablesService& collectablesService,
                        Lumo::IAdsService& adsService);

    Engine::DateTime NextRefreshAt() const override;
    bool HasNews() const override;
    Engine::Ready<Models::List<Models::DailySocket>> ListAsync() override;
    void Reserve(Models::Shared<Models::DailySocket> socket) override;
    Engine::Task<> ApplyAsync(Models::Shared<Models::DailySocket> socket) override;

private:
    using RewardPtr = Models::Shared<Models::DailyReward>;

    // True for a deal object that was listed since the last roll and whose time hasn't run out.
    bool IsOfToday(const Models::Shared<Models::DailySocket>& socket) const;
    // Read from the parameters at each call, so a changed value also applies to deals already
    // rolled.
    Engine::Duration RefreshSpan() const;
    Engine::Ready<> RefreshAsync();
    // Turns a pool value into a reward; for a car this picks the actual car and may give different
    // ones for the same value.
    Engine::Ready<RewardPtr> DrawAsync(Models::Shared<Models::DailyPoolValue> value);
    // Deals of cars that the player has got elsewhere meanwhile show what the player owns now.
    Engine::Ready<Models::List<Models::DailySocket>> UpdateCarExistenceAsync();

    IVirtualTimeService& _timeService;
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
    Lumo::IAnalyticsService& _analyticsService;
    ICarService& _carService;
    ICollectablesService& _collectablesService;
    Lumo::IAdsService& _adsService;
    Models::List<Models::DailySocket> _listed;      // since these deals were rolled, in whichever state
    // A single deal that ApplyAsync accepts after its time; any call of it clears this.
    Models::Shared<Models::DailySocket> _reserved;  // null: none
};

}
