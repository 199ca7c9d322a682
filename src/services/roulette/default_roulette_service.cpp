/*
 * Runs the player's roulette: price, waiting time, free spins, timer skips and the rewards of a
 * spin. State lives in the player's RouletteIndex; methods read the current one, build a changed
 * copy and store it through the user service. CanSpinAsync only checks, while paying, drawing and
 * applying are separate calls that do not check for it. RewardsAsync picks scripted rewards by
 * SpinCount and ApplySpinAsync raises that count, so rewards must be drawn before the spin is
 * applied.
 */
#include "services/roulette/default_roulette_service.h"

#include <algorithm>

#include "engine/core/random.h"
#include "engine/core/text.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/refill.h"
#include "model/roulette.h"
#include "model/values.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// The items that the player's next spin was promised, each at a place that shows it if there is one. Places that suit
// equally well take turns.
List<RouletteItemContext> ScriptedRewards(const RouletteSpin& spin, const RouletteWrapper& params) {
    // max_element returns the first of equal bests, so shuffling beforehand is what makes equally
    // good places alternate.
    const List<RouletteValuePool> pools = Utils::EnumerableExtensions::Shuffle(params.Values).ToList();
    List<RouletteItemContext> rewards;
    for (const RouletteResult& result : spin.Results) {
        const auto isPromised = [&](const RouletteValue& value) {
            return value.Surface == result.Surface && value.Count == result.Count;
        };
        // Ranks a place from 0 to 3. For a promise of 5, a place with only 5s on that surface gets
        // 3, one with 5 and 10 gets 2, one with just 10 on the same surface gets 1, and another
        // surface gets 0. A place without values also gets 0, as none_of holds for an empty list.
        const auto fit = [&](const Shared<RouletteValuePool>& pool) {
            const std::vector<RouletteValue>& values = pool->Values;
            if (std::ranges::none_of(values, isPromised))
                return int(std::ranges::count(values, result.Surface, &RouletteValue::Surface) > 0);
            return std::ranges::all_of(values, isPromised) ? 3 : 2;
        };
        const auto best = std::ranges::max_element(pools, {}, fit);
        // The promised surface and count are given even when no place shows them; the place only
        // decides where the wheel stops. Without pools the index is 0.
        rewards.push_back(
            Share(RouletteItemContext{best == pools.end() ? 0 : (*best)->Index, {result.Surface, result.Count}}));
    }
    return rewards;
}

}

DefaultRouletteService::DefaultRouletteService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                               IVirtualTimeService& timeService,
                                               Lumo::IAnalyticsService& analyticsService)
    : _userService(userService),
      _paramsService(paramsService),
      _timeService(timeService),
      _analyticsService(analyticsService) {}

Shared<RouletteIndex> DefaultRouletteService::Index() const {
    // A player who has no index yet gets a default one, so callers need no null check.
    const Shared<RouletteIndex> index = PlayerOf(_userService)->RouletteIndex;
    return index ? index : std::make_shared<const RouletteIndex>();
}

Shared<RouletteWrapper> DefaultRouletteService::Params() const {
    return ParamsOf(_paramsService)->Roulette;
}

Engine::Ready<> DefaultRouletteService::SaveAsync(Shared<RouletteIndex> index) {
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).RouletteIndex(index).Build());
}

// Takes the level with the highest RequiredCups strictly below the player's cups, whatever order
// the levels come in. With levels at 100 and 300, a player with 300 cups is still on the first. If
// two levels require the same, the later one wins.
Shared<RouletteLevel> DefaultRouletteService::CurrentLevel() const {
    const int cups = PlayerOf(_userService)->Collectables.Safe(CollectableType::Cups);
    Shared<RouletteLevel> current;
    for (const Shared<RouletteLevel>& level : Params()->Levels)
        if (level->RequiredCups < cups && (!current || level->RequiredCups >= current->RequiredCups)) current = level;
    if (!current)
        throw Engine::InvalidOperationException("The roulette has no level for " + std::to_string(cups) + " cups.");
    return current;
}

Engine::Ready<CompositeCollectable> DefaultRouletteService::SpinCostAsync() {
    co_return CompositeCollectable{{CollectableType::SimpleDumbbell, CurrentLevel()->BaseDumbbellsPrice}};
}

Engine::Ready<bool> DefaultRouletteService::HasEnoughAsync() {
    // A free spin covers the price, so the level's cost is not looked up.
    if (Index()->FreeSpinCount > 0) co_return true;
    co_return PlayerOf(_userService)->Collectables.Enough(co_await SpinCostAsync());
}

Engine::Ready<bool> DefaultRouletteService::CanSpinAsync() {
    // The wait holds for free spins too. A time equal to now passes, which is what a skipped timer
    // relies on.
    if (Index()->NextSpinAvailableAt > _timeService.Current()) co_return false;
    co_return co_await HasEnoughAsync();
}

Engine::Ready<> DefaultRouletteService::SpendDumbbellsAsync() {
    const CompositeCollectable cost = co_await SpinCostAsync();
    // Read after the cost was awaited, so the decrease starts from the player's latest state.
    const Shared<Properties> player = PlayerOf(_userService);
    co_await _userService.UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Decrease(cost)).Build());
    // Reported once the update is done; a price of zero sends no event.
    for (const Collectable& spent : cost)
        if (spent.Amount > 0) _analyticsService.Event(ResourceSpent(spent, ResourceSinkType::Roulette));
}

Engine::Ready<> DefaultRouletteService::SpendFreeSpinAsync() {
    const Shared<RouletteIndex> index = Index();
    if (index->FreeSpinCount <= 0) co_return;
    const int most = Params()->Settings->FreeSpinMaxCount;
    // With a top of 3, going from 3 to 2 starts the clock now, while going from 2 to 1 leaves it
    // running, so progress towards the next free spin is kept. A count above the top is cut down
    // to it: 7 becomes 3.
    RouletteIndex::Builder changed(index);
    // The refill begins when the count leaves its top.
    if (index->FreeSpinCount >= most) changed.LastFreeSpinRefreshAt(_timeService.Current());
    co_await SaveAsync(changed.FreeSpinCount(std::min(most, index->FreeSpinCount - 1)).Build());
}

Engine::Ready<> DefaultRouletteService::ApplySpinAsync() {
    const Shared<RouletteIndex> index = Index();
    const Engine::DateTime now = _timeService.Current();
    RouletteIndex::Builder changed(index);
    // A skip replaces the wait entirely: one is used up and the next spin is available at once.
    // Otherwise the wait comes from the player's current level.
    if (index->SkipTimerCount > 0)
        changed.NextSpinAvailableAt(now).SkipTimerCount(index->SkipTimerCount - 1);
    else
        changed.NextSpinAvailableAt(now + Engine::Duration::FromSeconds(CurrentLevel()->TimeToRefreshSeconds));
    // Compares the count from before this spin, so the refill clock starts when a full stock is
    // first used. A stock already below its top keeps its running clock.
    if (index->SkipTimerCount >= Params()->Settings->SkipTimerMaxCount) changed.LastSkipTimerRefreshAt(now);
    co_await SaveAsync(changed.SpinCount(index->SpinCount + 1).Build());
}

Engine::Ready<> DefaultRouletteService::AccelerateNextSpinAsync() {
    const Shared<RouletteIndex> index = Index();
    const int seconds = ParamsOf(_paramsService)->Values->Default->AdsSpeedUpSeconds;
    // May land in the past, which CanSpinAsync treats as available. With 600 seconds left and a
    // speed-up of 180, 420 remain.
    const Shared<RouletteIndex> earlier =
        RouletteIndex::Builder(index)
            .NextSpinAvailableAt(index->NextSpinAvailableAt - Engine::Duration::FromSeconds(seconds))
            .Build();
    // The shorter wait and the record of the ad go into one update, so neither is stored without
    // the other.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService))
                                          .RouletteIndex(earlier)
                                          .AdsIndex(AdsIndex::Now(AdsIndexType::Roulette, Engine::NewGuid()))
                                          .Build());
}

Engine::Ready<bool> DefaultRouletteService::TryCompleteNextSpinAsync(int amount) {
    // A wait that ended a moment ago has a negative price; it must not pay the player.
    const Collectable price{CollectableType::Hard, std::max(amount, 0)};
    const Shared<Properties> player = PlayerOf(_userService);
    // Too little currency changes nothing and reports nothing.
    if (!player->Collectables.Enough(CompositeCollectable{price})) co_return false;
    // The payment and the end of the wait are stored in the same update.
    co_await _userService.UpdateAsync(
        Properties::Builder(player)
            .Collectables(player->Collectables.Decrease(CompositeCollectable{price}))
            .RouletteIndex(RouletteIndex::Builder(Index()).NextSpinAvailableAt(_timeService.Current()).Build())
            .Build());
    _analyticsService.Event(ResourceSpent(price, ResourceSinkType::Roulette));
    co_return true;
}

Engine::Ready<Engine::Duration> DefaultRouletteService::FreeSpinTimeLeft() {
    co_return Refill::TimeLeft(_timeService.Current() - Index()->LastFreeSpinRefreshAt,
                               Params()->Settings->FreeSpinRefreshSeconds);
}

Engine::Ready<Engine::Duration> DefaultRouletteService::SkipTimerTimeLeft() {
    co_return Refill::TimeLeft(_timeService.Current() - Index()->LastSkipTimerRefreshAt,
                               Params()->Settings->SkipTimerRefreshSeconds);
}

// One period at a time: after a long absence each further call adds the next one.
Engine::Ready<> DefaultRouletteService::RefreshFreeSpinAsync() {
    const Shared<RouletteSettings> settings = Params()->Settings;
    const Shared<RouletteIndex> index = Index();
    // A full count leaves the clock untouched, however old it is. This is why SpendFreeSpinAsync
    // restarts it on leaving the top; otherwise the old time would give a refill at once.
    if (settings->FreeSpinRefreshSeconds <= 0 || index->FreeSpinCount >= settings->FreeSpinMaxCount) co_return;
    if (co_await FreeSpinTimeLeft() > Engine::Duration()) co_return;
    // The clock moves on by one period rather than to now, so time beyond it still counts. With a
    // period of 3600 seconds and 9000 elapsed, the first call leaves 5400, the second 1800, and a
    // third adds nothing.
    co_await SaveAsync(
        RouletteIndex::Builder(index)
            .FreeSpinCount(std::clamp(index->FreeSpinCount + settings->FreeSpinPerTime, 0, settings->FreeSpinMaxCount))
            .LastFreeSpinRefreshAt(index->LastFreeSpinRefreshAt +
                                   Engine::Duration::FromSeconds(settings->FreeSpinRefreshSeconds))
            .Build());
}

Engine::Ready<> DefaultRouletteService::RefreshSkipTimerAsync() {
    const Shared<RouletteSettings> settings = Params()->Settings;
    const Shared<RouletteIndex> index = Index();
    // Same rule as for free spins: a period of zero or less turns the refill off, and a full stock
    // waits for ApplySpinAsync to restart its clock.
    if (settings->SkipTimerRefreshSeconds <= 0 || index->SkipTimerCount >= settings->SkipTimerMaxCount) co_return;
    if (co_await SkipTimerTimeLeft() > Engine::Duration()) co_return;
    co_await SaveAsync(RouletteIndex::Builder(index)
                           .SkipTimerCount(std::clamp(index->SkipTimerCount + settings->SkipTimerPerTime, 0,
                                                      settings->SkipTimerMaxCount))
                           .LastSkipTimerRefreshAt(index->LastSkipTimerRefreshAt +
                                                   Engine::Duration::FromSeconds(settings->SkipTimerRefreshSeconds))
                           .Build());
}

// Keeps the order of the params' Values. RewardsAsync relies on this, using one position for both
// the item and its win rate.
Engine::Ready<List<RouletteItemContext>> DefaultRouletteService::ListAsync() {
    List<RouletteItemContext> items;
    for (const Shared<RouletteValuePool>& pool : Params()->Values)
        items.push_back(Share(RouletteItemContext{pool->Index, RouletteValuesExtensions::AsValue(*pool)}));
    co_return items;
}

Engine::Ready<List<RouletteItemContext>> DefaultRouletteService::RewardsAsync() {
    const Shared<RouletteWrapper> params = Params();
    const int spinCount = Index()->SpinCount;
    for (const Shared<RouletteSpin>& spin : params->Spins) {
        // The first entry for this spin number decides. If it has no results, the spin is drawn at
        // random like any unscripted one.
        if (spin->Index != spinCount) continue;
        if (!spin->Results.empty()) co_return ScriptedRewards(*spin, *params);
        break;
    }

    // Each place at most once: what is drawn leaves the others their chances against each other.
    const List<RouletteItemContext> items = co_await ListAsync();
    std::vector<std::size_t> places;
    // Places with no chance are left out up front, so they are not drawn even when the others run
    // out. The result may then be shorter than ResultsCount.
    for (std::size_t i = 0; i < items.size(); ++i)
        if (params->Values[i]->WinRate > 0.0f) places.push_back(i);
    List<RouletteItemContext> rewards;
    while (int(rewards.size()) < params->Settings->ResultsCount && !places.empty()) {
        double total = 0.0;
        for (const std::size_t place : places)
            total += double(params->Values[place]->WinRate);
        // Walks the win rates until the point is used up. With rates 1, 3 and 6 and a unit of 0.35
        // the point is 3.5; less 1 leaves 2.5, less 3 falls below zero, so the second place is
        // drawn.
        double point = Engine::Random().Unit() * total;
        std::size_t drawn = 0;
        // The last place is taken without subtracting, so a rounding remainder cannot run past the
        // end.
        while (drawn + 1 < places.size() && (point -= double(params->Values[places[drawn]]->WinRate)) >= 0.0)
            ++drawn;
        rewards.push_back(items[places[drawn]]);
        // The next round sums up only what is left: after the 3 is drawn, rates 1 and 6 share a
        // total of 7.
        places.erase(places.begin() + std::ptrdiff_t(drawn));
    }
    co_return rewards;
}

}
