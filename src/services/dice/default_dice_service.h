/*
 * Declares the dice service, which keeps no state between calls: the methods start from the player
 * record and the params as they are at that moment. Two private helpers are shared by the public
 * methods, one for spending a simple die and one for reporting rewards.
 */
#pragma once

#include "model/properties.h"
#include "services/dice/dice_service.h"

namespace Lumo {
class IAnalyticsService;
struct ILoggerService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IVirtualTimeService;

class DefaultDiceService final : public IDiceService {
public:
    DefaultDiceService(Lumo::IParamsService& paramsService, Lumo::IUserService& userService,
                       Lumo::ILoggerService& loggerService, IVirtualTimeService& timeService,
                       Lumo::IAnalyticsService& analyticsService);

    Engine::Ready<Engine::Duration> NextDiceAfterAsync() override;
    Engine::Ready<> RefreshDicesAsync() override;
    Engine::Ready<> SpendSimpleDiceAsync() override;
    /* Empty when the player can't pay for the roll; the caller has to check before using the move. */
    Engine::Ready<std::optional<Models::DiceMove>> MoveAsync(Models::DiceType dice, int number,
                                                             std::string socketId) override;
    Engine::Ready<Models::Shared<Models::DiceReward>> PayPitStopAsync(int first, int second) override;
    Engine::Ready<> ResetDiceProgressAsync() override;
    Engine::Ready<> RefreshDiceSeedIndexAsync() override;
    Engine::Ready<> DiceInfoOverlayShown() override;

private:
    /* Needs the full properties header above, because a nested class such as Builder can't be
       forward declared. The result isn't saved until its caller does so. */
    Models::Properties::Builder WithoutSimpleDie() const;
    void Report(const Models::DiceReward& reward);

    /* References to services that this object doesn't own and that have to outlive it. */
    Lumo::IParamsService& _paramsService;
    Lumo::IUserService& _userService;
    Lumo::ILoggerService& _loggerService;
    IVirtualTimeService& _timeService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
