/*
 * Refills dice over time, spends them, moves the player over the dice board and pays what that
 * wins. A method that changes something reads the current player record, builds the next one from
 * it and saves it in a single UpdateAsync, so price, position and rewards can't be stored apart.
 * Analytics events follow only after that save. The rules of the board itself lie in DiceBoard,
 * which works out a move without saving it.
 */
#include "services/dice/default_dice_service.h"

#include "engine/core/format.h"
#include "framework/logger_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/refill.h"
#include "services/progress/virtual_time_service.h"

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

// Looks at the clock alone, not at whether the dice are full.
Engine::Ready<Engine::Duration> DefaultDiceService::NextDiceAfterAsync() {
    co_return Refill::TimeLeft(_timeService.Current() - PlayerOf(_userService)->LastDiceRefreshAt,
                               ParamsOf(_paramsService)->Dices->Settings->SingleDiceRefreshSeconds);
}

Engine::Ready<> DefaultDiceService::RefreshDicesAsync() {
    const Shared<DiceSettingsWrapper> settings = ParamsOf(_paramsService)->Dices->Settings;
    const Shared<Properties> player = PlayerOf(_userService);
    // With a top of 10 and 7 dice, 3 are missing. Dice won elsewhere can lift the count over the
    // top, which makes this negative and also ends the refresh.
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
    // Leaves LastDiceRefreshAt as it is, so that the time already waited keeps counting. Moving it
    // on a call that adds nothing would put off the next die again and again.
    if (due == 0) co_return;
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Increase(CollectableType::SimpleDice, due))
                                          .LastDiceRefreshAt(_timeService.Current())
                                          .Build());
    _analyticsService.Event(ResourceReceived(Collectable{CollectableType::SimpleDice, due}, ResourceSourceType::Timer));
}

// Gives a builder instead of saving, so that MoveAsync can add its own changes and write them
// together with the spent die.
Properties::Builder DefaultDiceService::WithoutSimpleDie() const {
    const Shared<Properties> player = PlayerOf(_userService);
    // The refill begins when the count leaves its top.
    const bool isFull = player->Collectables.Safe(CollectableType::SimpleDice) >=
                        ParamsOf(_paramsService)->Dices->Settings->DiceMaxCount;
    // With a top of 5, going from 5 to 4 starts the timer now; going from 4 to 3 keeps the running
    // one. Without the restart, the time spent at the top would count towards the next die.
    return Properties::Builder(player)
        .Collectables(player->Collectables.Decrease(CollectableType::SimpleDice, 1))
        .LastDiceRefreshAt(isFull ? _timeService.Current() : player->LastDiceRefreshAt);
}

// Doesn't look at the count, so the caller has to know that there is a die to spend.
Engine::Ready<> DefaultDiceService::SpendSimpleDiceAsync() {
    co_await _userService.UpdateAsync(WithoutSimpleDie().Build());
}

// Gives nullopt, and changes nothing, when the player has no die of this kind. Otherwise the die,
// the new position and the rewards are saved at once, and the move is returned for the caller to
// show.
Engine::Ready<std::optional<DiceMove>> DefaultDiceService::MoveAsync(DiceType dice, int number, std::string socketId) {
    const Shared<Properties> player = PlayerOf(_userService);
    const Collectable price{dice == DiceType::Simple ? CollectableType::SimpleDice : CollectableType::MagicDice, 1};
    if (player->Collectables.Safe(price.Type) < price.Amount) co_return std::nullopt;

    DiceMove move = DiceBoard(ParamsOf(_paramsService)->Dices, *player).Move(number);
    const List<Models::DiceReward> rewards = move.Rewards();
    // The board knows only the position, so the socket and the number of rolls are added here. A
    // player without a saved index starts at roll 1.
    move.Index = DiceIndex::Builder(move.Index)
                     .DiceSocketId(std::move(socketId))
                     .RollCount((player->DiceIndex ? player->DiceIndex->RollCount : 0) + 1)
                     .Build();
    // For a simple die the builder also brings the refill time, which a magic die leaves alone.
    Properties::Builder builder = dice == DiceType::Simple ? WithoutSimpleDie() : Properties::Builder(player);
    // Starts from the player's count, not the builder's. The Collectables call below replaces what
    // WithoutSimpleDie has set, so a simple die is taken once, not twice.
    CompositeCollectable collectables = player->Collectables.Decrease(price.Type, price.Amount);
    for (const Shared<Models::DiceReward>& reward : rewards) {
        if (reward->Collectable)
            collectables = collectables.Increase(reward->Collectable->Type, reward->Collectable->Amount);
        // A box isn't rolled here but noted as owed in the same save as the move, so it can't get
        // lost between the two.
        if (reward->BoxId) builder.OwedBox(Share(OwedBox{*reward->BoxId, BoxSourceType::Dices}));
    }
    co_await _userService.UpdateAsync(
        builder.Collectables(collectables).DiceIndex(move.Index).DiceSeedIndex(move.SeedIndex).Build());

    // Only the magic die is reported as spent.
    if (dice == DiceType::Magic) _analyticsService.Event(ResourceSpent(price, ResourceSinkType::Dice));
    for (const Shared<Models::DiceReward>& reward : rewards)
        Report(*reward);
    co_return move;
}

// A double pays twice its number in simple dice and ends the pit stop: 4 and 4 give 8 dice and
// leave 0 rolls. Any other pair pays nothing, uses up one roll and gives null. The top of the
// refill doesn't limit the win.
Engine::Ready<Shared<Models::DiceReward>> DefaultDiceService::PayPitStopAsync(int first, int second) {
    const Shared<Properties> player = PlayerOf(_userService);
    const bool isDouble = first == second;
    const Collectable won{CollectableType::SimpleDice, isDouble ? 2 * first : 0};
    Properties::Builder changed(player);
    // A miss takes 3 rolls to 2, and 0 stays 0. Without a saved index there are no rolls to count,
    // and only the payment is made.
    if (const Shared<DiceIndex>& board = player->DiceIndex)
        changed.DiceIndex(
            DiceIndex::Builder(board).PitStopRolls(isDouble ? 0 : std::max(board->PitStopRolls - 1, 0)).Build());
    co_await _userService.UpdateAsync(
        changed.Collectables(player->Collectables.Increase(won.Type, won.Amount)).Build());
    if (!isDouble) co_return nullptr;
    const Shared<Models::DiceReward> reward =
        Models::DiceReward::Builder().SourceType(DiceRewardSourceType::SpecialCell).Collectable(won).Build();
    Report(*reward);
    co_return reward;
}

// Rewards without a collectable, such as one with just a box, are skipped. A source other than
// Progress or Cell counts as a special cell.
void DefaultDiceService::Report(const Models::DiceReward& reward) {
    if (!reward.Collectable) return;
    const auto source = reward.SourceType == DiceRewardSourceType::Progress ? ResourceSourceType::DiceProgress
                        : reward.SourceType == DiceRewardSourceType::Cell   ? ResourceSourceType::DiceCell
                                                                            : ResourceSourceType::DiceSpecialCell;
    _analyticsService.Event(ResourceReceived(*reward.Collectable, source));
}

// Takes away as many flags as there are, which brings them to 0. Without a saved index the next
// move begins at the board's initial position, and the raised seed deals it other rewards.
Engine::Ready<> DefaultDiceService::ResetDiceProgressAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    const int flags = player->Collectables.Safe(CollectableType::Flags);
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Decrease(CollectableType::Flags, flags))
                                          .DiceSeedIndex(player->DiceSeedIndex + 1)
                                          .DiceIndex(nullptr)
                                          .Build());
}

// Changes only what the cells hold; position and flags stay.
Engine::Ready<> DefaultDiceService::RefreshDiceSeedIndexAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    co_await _userService.UpdateAsync(Properties::Builder(player).DiceSeedIndex(player->DiceSeedIndex + 1).Build());
}

Engine::Ready<> DefaultDiceService::DiceInfoOverlayShown() {
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).DiceInfoOverlayShown(true).Build());
}

}
