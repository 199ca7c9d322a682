/*
 * Runs the fortune wheel: lists its prizes, takes the price of a spin and gives the player what
 * was won. AvailablePools filters the pools from the params, and both prize lists are built on it.
 * ToEventRewardAsync turns a wheel value into an event reward, which can then go to
 * TryCompleteNextSpinAsync for a price or to ApplyRewardAsync without one. Both end in GrantAsync,
 * which saves the player in one update and then reports to analytics.
 */
#include "services/events/default_wheel_service.h"

#include <algorithm>

#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/wheel.h"
#include "services/events/reward_grant.h"
#include "services/garage/car_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// One for each key, in the order of their first appearance; the last one of a key stands for it.
template <class Key>
List<WheelValuePool> LastByKey(const List<WheelValuePool>& pools, EventRewardType type, Key key) {
    List<WheelValuePool> result;
    for (const Shared<WheelValuePool>& pool : pools) {
        if (pool->Reward->Type != type) continue;
        // A repeated key replaces the entry in place: for the keys A, B, A the result holds the
        // second A first, then B.
        const auto known = std::ranges::find_if(
            result, [&](const Shared<WheelValuePool>& one) { return key(*one->Reward) == key(*pool->Reward); });
        if (known == result.end())
            result.push_back(pool);
        else
            *known = pool;
    }
    return result;
}

}

DefaultWheelService::DefaultWheelService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                         ICarService& carService, Lumo::IAnalyticsService& analyticsService)
    : _userService(userService),
      _paramsService(paramsService),
      _carService(carService),
      _analyticsService(analyticsService) {}

List<WheelValuePool> DefaultWheelService::AvailablePools() const {
    const int cups = PlayerOf(_userService)->Collectables.Safe(CollectableType::Cups);
    List<WheelValuePool> pools = ParamsOf(_paramsService)->Wheel->Values;
    // The null check must come first, since Available gets the dereferenced pool. The methods that
    // use this list rely on it too and read Reward without asking. The list is a copy, so the
    // params keep their pools.
    std::erase_if(pools, [&](const auto& pool) { return !pool->Reward || !WheelExtensions::Available(*pool, cups); });
    return pools;
}

Engine::Ready<bool> DefaultWheelService::TryCompleteNextSpinAsync(int price, Shared<EventReward> reward) {
    const Collectable hard{CollectableType::Hard, std::max(price, 0)};  // below 1 the spin is free
    const Shared<Properties> player = PlayerOf(_userService);
    if (!player->Collectables.Enough(CompositeCollectable{hard})) co_return false;
    // The player handed on has the price taken off already, so the reward builds on the reduced
    // balance: with 100 and a price of 30 it starts from 70. One update saves both, so a payment
    // isn't saved apart from its reward.
    co_await GrantAsync(
        Properties::Builder(player).Collectables(player->Collectables.Decrease(CompositeCollectable{hard})).Build(),
        std::move(reward), hard);
    co_return true;
}

Engine::Ready<Shared<EventReward>> DefaultWheelService::ToEventRewardAsync(Shared<WheelRewardValue> value) {
    const std::optional<std::string> carId = co_await _carService.CarRewardAsync(value->CarValue, "", nullptr);
    co_return EventReward::Builder()
        .Type(value->Type)
        .BoxId(value->BoxId)
        .Collectable(value->Collectable)
        .Count(value->Count)
        .CarId(carId)
        .Build();
}

Engine::Ready<List<EventReward>> DefaultWheelService::PreviewListAsync() {
    List<WheelValuePool> pools = AvailablePools();
    // An index below 1 keeps a pool out of the preview: 2, 0, 1 becomes 1, 2. Equal indexes keep
    // the order of the params.
    std::erase_if(pools, [](const auto& pool) { return pool->PreviewIndex < 1; });
    std::ranges::stable_sort(pools, {}, [](const auto& pool) { return pool->PreviewIndex; });
    List<EventReward> rewards;
    for (const Shared<WheelValuePool>& pool : pools)
        rewards.push_back(WheelRewardValueExtensions::AsEventRewardForInfo(*pool->Reward));
    co_return rewards;
}

Engine::Ready<List<EventReward>> DefaultWheelService::RewardsListAsync() {
    const List<WheelValuePool> pools = AvailablePools();
    const auto gradeOf = [](const WheelRewardValue& reward) {
        return reward.CarValue ? reward.CarValue->GradeType : std::nullopt;
    };
    const List<WheelValuePool> boxes =
        LastByKey(pools, EventRewardType::Box, [](const WheelRewardValue& reward) { return reward.BoxId; });
    List<WheelValuePool> cars = LastByKey(pools, EventRewardType::Car, gradeOf);
    // Grades are ordered by the highest Count among their pools, not by that of the pool kept in
    // cars: a grade with counts 5 and 1 ranks at 5, behind one with just a 3. Equal grades stay in
    // order of appearance.
    std::ranges::stable_sort(cars, {}, [&](const Shared<WheelValuePool>& car) {
        int most = 0;
        for (const Shared<WheelValuePool>& pool : pools)
            if (pool->Reward->Type == EventRewardType::Car && gradeOf(*pool->Reward) == gradeOf(*car->Reward))
                most = std::max(most, pool->Reward->Count);
        return most;
    });
    const List<WheelValuePool> collectables =
        LastByKey(pools, EventRewardType::Collectable,
                  [](const WheelRewardValue& reward) { return reward.Collectable.value_or(Collectable()).Type; });

    List<EventReward> rewards;
    // The sort keeps cars from being const, so its address needs the cast: the braces must deduce
    // one common pointer type.
    for (const List<WheelValuePool>* group : {&boxes, static_cast<const List<WheelValuePool>*>(&cars), &collectables})
        for (const Shared<WheelValuePool>& pool : *group)
            rewards.push_back(WheelRewardValueExtensions::AsEventRewardForInfo(*pool->Reward));
    co_return rewards;
}

Engine::Ready<> DefaultWheelService::ApplyRewardAsync(Shared<EventReward> reward) {
    return GrantAsync(PlayerOf(_userService), std::move(reward));
}

Engine::Ready<> DefaultWheelService::GrantAsync(Shared<Properties> player, Shared<EventReward> reward,
                                                std::optional<Collectable> price) {
    Properties::Builder changed(player);
    const RewardGrant grant(reward, *player, *ParamsOf(_paramsService), changed);
    if (reward && reward->Type == EventRewardType::Box && reward->BoxId)
        changed.OwedBox(Share(OwedBox{*reward->BoxId, BoxSourceType::FortuneWheel}));
    co_await _userService.UpdateAsync(changed.Build());
    // Asks whether a price was passed, not how high it is; ApplyRewardAsync passes none. Both
    // reports wait for the update, so a save that throws isn't reported.
    if (price) _analyticsService.Event(ResourceSpent(*price, ResourceSinkType::FortuneWheel));
    grant.Report(_analyticsService, ResourceSourceType::FortuneWheel);
}

}
