/*
 * Rolls the daily deals, stores them in the player's record and sells them. ListAsync is the
 * entry: it rolls new deals through RefreshAsync when they are due, brings car deals up to date
 * with the player's cars, and remembers in _listed every deal object it hands out. Reserve and
 * ApplyAsync recognise a deal by that list, so a deal must have been listed before it can be
 * bought. ApplyAsync marks the deal, takes the price and gives the reward in one update of the
 * player, and only then reports and shows the change.
 */
#include "services/store/default_daily_service.h"

#include <algorithm>

#include "common/collectables_service.h"
#include "framework/ads_service.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/daily.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/garage/car_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;
using Utils::EnumerableExtensions::RandomElementByWeight;

namespace {

// A bound below 1 is none; both are included.
bool IsPossible(const DailyPoolValue& value, int maxCups) {
    // Values without a reward are dropped here because DrawAsync reads the reward unchecked. With
    // a minimum of 100 and a maximum of 0, a player with 99 cups is refused and one with 100 or
    // more is accepted.
    return value.Reward && (value.MinRequiredCups < 1 || maxCups >= value.MinRequiredCups) &&
           (value.MaxRequiredCups < 1 || maxCups <= value.MaxRequiredCups);
}

Shared<Car> FindOwned(const Properties& player, std::string_view carId) {
    return FindBy(player.Cars, &Car::Id, carId);
}

Shared<CarRewardResult> ResultOf(const Shared<Car>& car, bool isOwned, int cards) {
    // The sum is made in double, which holds any sum of two 32-bit integers exactly, and is then
    // limited: 2147483640 cards plus 10 give 2147483647 instead of an overflow.
    return Share(
        CarRewardResult{car, isOwned, car->Count, Engine::SaturateToInt32(double(car->Count) + double(cards))});
}

bool HasNextLevel(const ParamsWrapper& params, const Shared<Car>& car) {
    // The table of levels decides what the top is: a car at level 5 can still grow if there is an
    // entry for level 6.
    return CarExtensions::HasLevel(params.Cars->Levels, car->Id, car->Level + 1);
}

// Cards are of no use to a car at its top level.
bool IsOfUse(const ParamsWrapper& params, const DailyReward& reward) {
    // Rewards without a car pass, and so does a car that the player doesn't own yet, whatever its
    // level.
    return !reward.CarReward || !reward.CarReward->Exists || HasNextLevel(params, reward.CarReward->Car);
}

// Another car of the same grade in its place, if there is one that can use them.
std::string UsefulCar(const ParamsWrapper& params, const Properties& player, const std::string& carId) {
    const Shared<Car> owned = FindOwned(player, carId);
    // A car that isn't owned stays as drawn, for it will be new to the player.
    if (!owned || HasNextLevel(params, owned)) return carId;
    const auto gradeOf = [&](const std::string& id) {
        // Any level will do, since the grade is read from whichever entry is found for the car.
        return CarExtensions::FindAnyLevel(params.Cars->Levels, id)->GradeType;
    };
    List<Car> others;
    std::ranges::copy_if(player.Cars, std::back_inserter(others), [&](const Shared<Car>& car) {
        // The test for a next level comes first: a car that passes it has an entry in the table,
        // from which gradeOf can then read.
        return HasNextLevel(params, car) && gradeOf(car->Id) == gradeOf(carId);
    });
    // Without a replacement the drawn car comes back although it is at its top level; RefreshAsync
    // then rejects it through IsOfUse as long as its pool has other values.
    return others.empty() ? carId : Utils::EnumerableExtensions::PickRandom(others)->Id;
}

// Two prices for the same car, side by side, would only confuse.
bool SellsCar(const List<DailySocket>& sockets, const DailyReward& reward) {
    // Cars are compared by id, so the same car with another number of cards counts as sold too.
    return reward.CarReward && std::ranges::any_of(sockets, [&](const Shared<DailySocket>& socket) {
               return socket->Reward->CarReward && socket->Reward->CarReward->Car->Id == reward.CarReward->Car->Id;
           });
}

}

DefaultDailyService::DefaultDailyService(IVirtualTimeService& timeService, Lumo::IUserService& userService,
                                         Lumo::IParamsService& paramsService, Lumo::ILoggerService& loggerService,
                                         Lumo::ISerializeService& serializeService,
                                         Lumo::IAnalyticsService& analyticsService, ICarService& carService,
                                         ICollectablesService& collectablesService, Lumo::IAdsService& adsService)
    : _timeService(timeService),
      _userService(userService),
      _paramsService(paramsService),
      _loggerService(loggerService),
      _serializeService(serializeService),
      _analyticsService(analyticsService),
      _carService(carService),
      _collectablesService(collectablesService),
      _adsService(adsService) {}

Engine::DateTime DefaultDailyService::NextRefreshAt() const {
    const Shared<DailyIndex> index = PlayerOf(_userService)->DailyIndex;
    if (!index) throw Engine::InvalidOperationException("DailyIndex cannot be null here");
    // Counted from the moment of the last roll, not from midnight: deals rolled at 15:00 with a
    // span of 3600 seconds are due at 16:00.
    return index->UpdatedAt + RefreshSpan();
}

Engine::Duration DefaultDailyService::RefreshSpan() const {
    return Engine::Duration::FromSeconds(ParamsOf(_paramsService)->Values->Default->ShopDailyRefreshSeconds);
}

bool DefaultDailyService::HasNews() const {
    // The missing index has to be tested first, because NextRefreshAt throws without one. The
    // exact moment of the refresh already counts as due, which is just where IsOfToday stops
    // accepting deals.
    return !PlayerOf(_userService)->DailyIndex || _timeService.Current() >= NextRefreshAt();
}

Engine::Ready<List<DailySocket>> DefaultDailyService::ListAsync() {
    // This also creates the index for a new player, which UpdateCarExistenceAsync relies on.
    if (HasNews()) co_await RefreshAsync();
    const List<DailySocket> sockets = co_await UpdateCarExistenceAsync();
    // Car deals may be rebuilt as new objects at each listing, so the older ones stay in the list
    // and a screen that still holds one can go on to buy it.
    std::ranges::copy_if(sockets, std::back_inserter(_listed), [this](const Shared<DailySocket>& socket) {
        return std::ranges::find(_listed, socket) == _listed.end();
    });
    co_return sockets;
}

// ---- New deals

Engine::Ready<> DefaultDailyService::RefreshAsync() {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const int maxCups = PlayerOf(_userService)->MaxCups;
    List<DailySocket> sockets;
    // Each pool fills one socket, and the number of sockets filled so far serves as the index of
    // the next.
    for (const List<DailyPoolValue>& pool : DailyExtensions::AsPoolValues(*params->Daily)) {
        List<DailyPoolValue> values;
        std::ranges::copy_if(pool, std::back_inserter(values),
                             [&](const Shared<DailyPoolValue>& value) { return IsPossible(*value, maxCups); });
        _loggerService.Debug("[Daily]: filtered pool values with index " + std::to_string(sockets.size()) + "]\n " +
                             _serializeService.AsStringUnsafe(values));
        Shared<DailyPoolValue> value;
        RewardPtr reward;
        // Draws without putting back: every value drawn is erased before the test, so a pool of
        // three takes three draws at most. When all of them fail the test, the last value and
        // reward are kept, as a repeated or useless deal is preferred to an empty socket.
        do {
            value = RandomElementByWeight(values, [](const auto& one) { return one->DropWeight; });
            _loggerService.Debug("[Daily]: generated random pool value from sequence above is " +
                                 _serializeService.AsStringUnsafe(value));
            reward = co_await DrawAsync(value);
            std::erase(values, value);
        } while (!values.empty() && (SellsCar(sockets, *reward) || !IsOfUse(*params, *reward)));
        sockets.push_back(DailySocket::Builder()
                              .Index(int(sockets.size()))
                              .ProfitFactor(value->ProfitFactor)
                              .PriceType(value->PriceType)
                              .PriceValue(value->PriceValue)
                              .Reward(reward)
                              .Build());
    }
    // Objects of the former deals no longer count as listed from here on. A reservation is left
    // alone, which lets it outlive the roll.
    _listed.clear();
    // The player is read again because the draws above were awaited and the record may have
    // changed meanwhile.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService))
                                          .DailyIndex(Share(DailyIndex{_timeService.Current(), std::move(sockets)}))
                                          .Build());
}

Engine::Ready<DefaultDailyService::RewardPtr> DefaultDailyService::DrawAsync(Shared<DailyPoolValue> value) {
    // Only a car has to be drawn; other rewards are used just as the pool holds them.
    if (value->Reward->Type != DailyRewardType::Car) co_return value->Reward;
    const DailyCarPoolValue& wanted = *value->Reward->CarPoolValue;
    const std::optional<std::string> drawn =
        co_await _carService.CarRewardAsync(Share(CarPoolValue{wanted.NonExistent, wanted.GradeType, {}}), "", nullptr);
    if (!drawn)
        throw Engine::InvalidOperationException("Cannot generate car reward with all fallbacks. Something wrong.");
    // Read after the draw was awaited, so that ownership is judged by the current record.
    const Shared<Properties> player = PlayerOf(_userService);
    const std::string carId = UsefulCar(*ParamsOf(_paramsService), *player, *drawn);
    const bool isOwned = FindOwned(*player, carId) != nullptr;
    const Shared<CarRewardResult> car = ResultOf(co_await _carService.FindAsync(carId), isOwned, wanted.Value);
    // The builder starts from the pool's reward, which keeps CarPoolValue; ApplyAsync later takes
    // the number of cards from there.
    co_return DailyReward::Builder(value->Reward).CarReward(car).Build();
}

Engine::Ready<List<DailySocket>> DefaultDailyService::UpdateCarExistenceAsync() {
    // Needs an existing DailyIndex. Nothing is awaited between this read and the update below, so
    // no change made elsewhere is overwritten.
    const Shared<Properties> player = PlayerOf(_userService);
    List<DailySocket> sockets = player->DailyIndex->Sockets;
    for (Shared<DailySocket>& socket : sockets) {
        if (socket->Reward->Type != DailyRewardType::Car) continue;
        const Shared<Car> owned = FindOwned(*player, socket->Reward->CarReward->Car->Id);
        if (!owned) continue;
        // For 12 cards owned and a deal of 20, the result shows 12 before and 32 after, even if
        // the deal was rolled when the player had none.
        const Shared<CarRewardResult> car = ResultOf(owned, true, socket->Reward->CarPoolValue->Value);
        socket =
            DailySocket::Builder(socket).Reward(DailyReward::Builder(socket->Reward).CarReward(car).Build()).Build();
    }
    // The old time is kept, otherwise each listing would put off the next refresh.
    const auto index = Share(DailyIndex{player->DailyIndex->UpdatedAt, sockets});
    co_await _userService.UpdateAsync(Properties::Builder(player).DailyIndex(index).Build());
    co_return sockets;
}

// ---- Buying a deal

// Screens may stay open while the next deals come.
bool DefaultDailyService::IsOfToday(const Shared<DailySocket>& socket) const {
    // The list is searched first, so NextRefreshAt isn't asked about a deal that was never listed.
    // The time matters too, since expired deals stay in the list until the next roll.
    return std::ranges::find(_listed, socket) != _listed.end() && _timeService.Current() < NextRefreshAt();
}

void DefaultDailyService::Reserve(Shared<DailySocket> socket) {
    // There is one place for a reservation: a later call replaces the earlier one, and a deal that
    // isn't of today empties it.
    _reserved = IsOfToday(socket) ? std::move(socket) : nullptr;
}

Engine::Task<> DefaultDailyService::ApplyAsync(Shared<DailySocket> socket) {
    // All checks and changes up to the update work on this one record, with no await between, so
    // no other purchase can slip in.
    const Shared<Properties> player = PlayerOf(_userService);
    List<DailySocket> sockets = player->DailyIndex ? player->DailyIndex->Sockets : List<DailySocket>();
    // The reservation is used up by this attempt, even if a check below throws. For a deal
    // reserved one minute before the refresh and applied one minute after it, IsOfToday is false
    // but this is true, so it is still granted.
    const bool isReserved = std::exchange(_reserved, nullptr) == socket;
    if (IsOfToday(socket)) {
        // Found by index, because the stored object may have been rebuilt since the screen got its
        // own. The stored one also tells whether the deal was taken, so an old object can't buy it
        // twice.
        const auto deal = std::ranges::find(sockets, socket->Index, &DailySocket::Index);
        if (deal == sockets.end() || (*deal)->Acquired)
            throw Engine::InvalidOperationException("This deal has been taken already.");
        *deal = DailySocket::Builder(socket).Acquired(true).Build();
    } else if (!isReserved) {
        throw Engine::InvalidOperationException("This deal is over.");
    }
    const CompositeCollectable price = DailyExtensions::AsSubtractCollectableOrDefault(*socket).Collectables;
    // Tested against the balance before the gain, so a reward can't help to pay for itself.
    if (!player->Collectables.Enough(price))
        throw Engine::InvalidOperationException("The player can't pay for this deal.");

    Properties::Builder changed(player);
    CompositeCollectable gain;
    std::string newCarId;
    switch (socket->Reward->Type) {
        case DailyRewardType::Box:  // opened by whoever shows the deal, or at the next start
            changed.OwedBox(Share(OwedBox{socket->Reward->BoxId.value_or(""), BoxSourceType::Daily}));
            break;
        case DailyRewardType::Collectable:
            if (socket->Reward->Collectable) gain = CompositeCollectable({*socket->Reward->Collectable});
            break;
        case DailyRewardType::Car: {
            // Works from the cars owned now and the number of cards in the pool value; the counts
            // inside CarReward are for display and may be out of date.
            const auto [car, isNew] =
                CarExtensions::AddCopies(player->Cars, ParamsOf(_paramsService)->Cars->Levels,
                                         socket->Reward->CarReward->Car->Id, socket->Reward->CarPoolValue->Value);
            changed.Car(car);
            if (isNew) changed.NewCar(newCarId = car->Id);
            break;
        }
        default:
            throw Engine::ArgumentOutOfRangeException("Type");
    }

    // For a reserved deal of an earlier roll the sockets are written back unchanged, so none of
    // the new deals is marked as taken.
    changed.DailyIndex(Share(DailyIndex{player->DailyIndex->UpdatedAt, std::move(sockets)}));
    changed.Collectables(player->Collectables.Increase(gain).Decrease(price));
    co_await _userService.UpdateAsync(changed.Build());

    // Events follow the update, so a purchase that was refused or failed to be stored reports
    // nothing.
    if (!newCarId.empty()) _analyticsService.Event(MetaNewCarReceived(newCarId));
    for (const Collectable& spent : price)
        _analyticsService.Event(ResourceSpent(spent, ResourceSinkType::StoreDaily));
    for (const Collectable& received : gain)
        _analyticsService.Event(ResourceReceived(received, ResourceSourceType::StoreDaily));
    co_await _adsService.ClosedAsync();
    co_await _collectablesService.SubtractAsync(price);
    co_await _collectablesService.AppendAsync(gain);
}

}
