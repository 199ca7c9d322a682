#include "dice/default_dice_service.h"

#include "engine/core/format.h"
#include "framework/logger_service.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "progress/refill.h"
#include "progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

DefaultDiceService::DefaultDiceService(Lumo::IParamsService& paramsService, Lumo::IUserService& userService,
                                       Lumo::ILoggerService& loggerService, IVirtualTimeService& timeService,
                                       Lumo::IAnalyticsService& analyticsService)
    : _paramsService(paramsService),
      _userService(userService),
      _loggerService(loggerService),
      _timeService(timeService),
      _analyticsService(analyticsService) {}

Engine::Task<Engine::Duration> DefaultDiceService::NextDiceAfterAsync() {
    co_return Refill::TimeLeft(_timeService.Current() - PlayerOf(_userService)->LastDiceRefreshAt,
                               ParamsOf(_paramsService)->Dices->Settings->SingleDiceRefreshSeconds);
}

Engine::Task<> DefaultDiceService::RefreshDicesAsync() {
    const Shared<DiceSettingsWrapper> settings = ParamsOf(_paramsService)->Dices->Settings;
    const Shared<Properties> player = PlayerOf(_userService);
    const int missing = settings->DiceMaxCount - player->Collectables.Safe(CollectableType::SimpleDice);
    if (missing <= 0) {
        _loggerService.Verbose("[Events]: Refresh dices. Nothing to refresh...");
        co_return;
    }
    const Engine::Duration elapsed = _timeService.Current() - player->LastDiceRefreshAt;
    const int due = Refill::DueCount(elapsed, settings->SingleDiceRefreshSeconds, missing);
    _loggerService.Verbose(
        Engine::Format("[Events]: Refresh dices. Add {0}, time passed is {1} seconds. Last refresh was at {2}", due,
                       elapsed.TotalSeconds(), Engine::ToText(player->LastDiceRefreshAt)));
    if (due == 0) co_return;
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Increase(CollectableType::SimpleDice, due))
                                          .LastDiceRefreshAt(_timeService.Current())
                                          .Build());
    _analyticsService.Event(ResourceReceived(Collectable{CollectableType::SimpleDice, due}, ResourceSourceType::Timer));
}

Engine::Task<> DefaultDiceService::SpendSimpleDiceAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    // The refill begins when the count leaves its top.
    const bool isFull = player->Collectables.Safe(CollectableType::SimpleDice) >=
                        ParamsOf(_paramsService)->Dices->Settings->DiceMaxCount;
    co_await _userService.UpdateAsync(
        Properties::Builder(player)
            .Collectables(player->Collectables.Decrease(CollectableType::SimpleDice, 1))
            .LastDiceRefreshAt(isFull ? _timeService.Current() : player->LastDiceRefreshAt)
            .Build());
}

Engine::Task<> DefaultDiceService::ResetDiceProgressAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    const int flags = player->Collectables.Safe(CollectableType::Flags);
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Decrease(CollectableType::Flags, flags))
                                          .DiceSeedIndex(player->DiceSeedIndex + 1)
                                          .DiceIndex(nullptr)
                                          .Build());
}

Engine::Task<> DefaultDiceService::RefreshDiceSeedIndexAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    co_await _userService.UpdateAsync(Properties::Builder(player).DiceSeedIndex(player->DiceSeedIndex + 1).Build());
}

Engine::Task<> DefaultDiceService::DiceInfoOverlayShown() {
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).DiceInfoOverlayShown(true).Build());
}

}
