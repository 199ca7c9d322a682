/*
 * Turns a box definition into a concrete result: collectables, and a record for each step with
 * either a reward or choices. RollAsync runs the stages in order: amounts and pool values are
 * drawn, values become cars or surfaces, repeated cars are merged, and cars at their top level are
 * swapped in choices and bonus steps. The stages share _generator, so adding, dropping or moving a
 * draw changes what a seed gives from there on. Nothing is stored here; counts in the result are
 * worked out from the cars handed to the constructor.
 */
#include "services/boxes/box_roll.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "model/find_by.h"
#include "model/progress.h"
#include "model/weighted_pick.h"
#include "services/garage/car_service.h"

namespace Tavren::Services {

using namespace Models;

// The cars are a snapshot that RollAsync never updates, so two steps with the same car both start
// from the count owned before the box.
BoxRoll::BoxRoll(Shared<ParamsWrapper> params, List<Car> cars, Shared<League> league, ICarService& carService,
                 int seedIndex)
    : _params(std::move(params)),
      _cars(std::move(cars)),
      _carService(carService),
      _seedIndex(seedIndex),
      _generator(seedIndex),
      _league(std::move(league)) {}

Engine::Ready<Shared<BoxResult>> BoxRoll::RollAsync(Shared<Box> box) {
    // The collectables take the first draws of the generator.
    BoxResult result{.Box = box, .SeedIndex = _seedIndex, .Collectables = RollCollectables(*box)};
    std::vector<Step> steps;
    // RollValues draws the pool values and amounts of all steps before the first car is picked.
    for (const Value& value : RollValues(*box)) {
        Step step{value.Pool, co_await RewardsAsync(value)};
        // A step for which no car was found is left out, so the steps below have at least one
        // reward.
        if (!step.Rewards.empty()) steps.push_back(std::move(step));
    }
    steps = MergeDuplicates(std::move(steps));
    MakeChoicesUseful(steps);
    // A lone car in an ordinary step stays even at its top level. In a bonus step it is swapped,
    // or the step is dropped when no other car has a next level.
    std::erase_if(steps,
                  [this](Step& step) { return step.Pool->Reward && step.SingleCar() && !MakeUseful(step.Rewards[0]); });
    for (const Step& step : steps) {
        BoxRewardStepResult stepResult{.Id = Engine::NewGuid(), .Pool = step.Pool};
        // With two rewards only Choices is filled and Reward stays null, which is how PersistAsync
        // knows an undecided step.
        if (step.Rewards.size() == 1)
            stepResult.Reward = AsResult(step.Rewards[0]);
        else
            for (const Reward& choice : step.Rewards)
                stepResult.Choices.push_back(AsResult(choice));
        result.Steps.push_back(Share(std::move(stepResult)));
    }
    co_return Share(std::move(result));
}

CompositeCollectable BoxRoll::RollCollectables(const Box& box) {
    std::vector<Collectable> amounts;
    // The amount is drawn for each range before the league bonus is applied, so the league doesn't
    // change the number of draws. An amount of zero is not listed.
    for (const BoxCollectable& range : box.Collectables)
        if (const int amount =
                LeagueExtensions::WithBonus(DrawAmount(range.Min, range.Max, _generator), _league->SoftFactor))
            amounts.push_back({range.Type, amount});
    return CompositeCollectable(amounts);
}

std::vector<BoxRoll::Value> BoxRoll::RollValues(const Box& box) {
    std::vector<Value> values;
    for (const std::string& poolId : box.Steps) {
        const auto pool = FindBy(_params->Boxes->Pools, &BoxStepsPool::Id, poolId);
        if (!pool)
            throw Engine::InvalidOperationException("The box '" + box.Id + "' has a step from the unknown pool '" +
                                                    poolId + "'.");
        Value value{pool, BoxStepsPoolExtensions::AsValue(*pool, _generator)};
        const BoxPoolValue& selected = value.Selected;
        // A value of type None takes no amount from the generator and keeps the count 0.
        if (selected.Type != BoxRewardType::None) value.Count = DrawAmount(selected.Min, selected.Max, _generator);
        // The league raises card counts only; surface values stay as drawn.
        if (selected.Type == BoxRewardType::Car)
            value.Count = LeagueExtensions::WithBonus(value.Count, _league->CardsFactor);
        values.push_back(std::move(value));
    }
    return values;
}

Engine::Ready<std::vector<BoxRoll::Reward>> BoxRoll::RewardsAsync(Value value) {
    // This refers to the coroutine's own copy of the value, so it stays valid across the awaits
    // below.
    const BoxPoolValue& selected = value.Selected;
    std::vector<Reward> rewards;
    if (BoxRewardTypeExtensions::IsSurfaceType(selected.Type)) {
        std::vector<BoxRewardType> surfaces{BoxRewardType::Plain, BoxRewardType::OffRoad, BoxRewardType::Icy,
                                            BoxRewardType::Rainy};
        const auto take = [&](int index) {
            const BoxRewardType type = surfaces[std::size_t(index)];
            surfaces.erase(surfaces.begin() + index);
            rewards.push_back({type, {}, value.Count});
        };
        // Surfaces come from a generator of their own and leave the seeded sequence where it is. A
        // taken surface is erased, so a choice can't offer it twice: after Icy, at index 2, the
        // second is drawn from the remaining three.
        take(selected.Type == BoxRewardType::AnySurface
                 ? Engine::Random().Below(4)
                 : int(std::ranges::find(surfaces, selected.Type) - surfaces.begin()));
        if (selected.Choice) take(Engine::Random().Below(3));
    } else if (selected.Type == BoxRewardType::Car) {
        const std::optional<std::string> first =
            co_await _carService.CarRewardAsync(selected.CarValue, "", &_generator);
        if (first) rewards.push_back({BoxRewardType::Car, *first, value.Count});
        if (first && selected.Choice) {
            const std::optional<std::string> second =
                co_await _carService.CarRewardAsync(selected.CarValue, *first, &_generator);
            // Both cars of a choice carry the same count. If no second car is found, one reward
            // remains and the step becomes a plain one without a choice.
            if (second) rewards.push_back({BoxRewardType::Car, *second, value.Count});
        }
    }
    co_return rewards;
}

// A car that several steps give comes in one step, in the place of the last of them. Bonus steps stay apart, unless
// they came first.
std::vector<BoxRoll::Step> BoxRoll::MergeDuplicates(std::vector<Step> steps) {
    std::vector<Step> merged;
    for (Step& step : steps) {
        const Reward* car = step.SingleCar();
        if (car && !step.Pool->Reward) {
            // Only lone cars are compared, so a choice is never merged. Steps A x3, B x2, A x4
            // become B x2, A x7.
            const auto earlier = std::ranges::find_if(merged, [&](const Step& one) {
                const Reward* other = one.SingleCar();
                return other && other->CarId == car->CarId;
            });
            if (earlier != merged.end()) {
                // The earlier count has to be read before that step is erased.
                step.Rewards[0].Count = Engine::SaturateToInt32(double(car->Count) + earlier->Rewards[0].Count);
                merged.erase(earlier);
            }
        }
        merged.push_back(std::move(step));
    }
    return merged;
}

void BoxRoll::MakeChoicesUseful(std::vector<Step>& steps) {
    std::set<std::string> given;
    // Cars of ordinary steps are collected first, including those of later steps, so that a
    // substitute can't be a car the box gives anyway.
    for (const Step& step : steps)
        for (const Reward& reward : step.Rewards)
            if (!step.Pool->Reward) given.insert(reward.CarId);
    for (Step& step : steps) {
        if (step.Rewards.size() < 2 || step.Rewards[0].Type != BoxRewardType::Car) continue;
        for (Reward& reward : step.Rewards) {
            // The result is ignored on purpose: without a substitute the choice keeps its car. The
            // id is added afterwards so that the other half of the choice, or a later one, doesn't
            // get the same substitute.
            MakeUseful(reward, given);
            given.insert(reward.CarId);
        }
    }
}

bool BoxRoll::MakeUseful(Reward& reward, const std::set<std::string>& except) {
    const List<CarLevel>& levels = _params->Cars->Levels;
    const auto hasNextLevel = [&](const Shared<Car>& car) {
        return CarExtensions::FindLevel(levels, car->Id, car->Level + 1) != nullptr;
    };
    const auto owned = FindBy(_cars, &Car::Id, reward.CarId);
    // A car the player doesn't own yet, or one that can still rise, is kept, and nothing is drawn
    // for it.
    if (!owned || hasNextLevel(owned)) return true;

    // Each car needs at least one level in the parameters, since its grade is read from there.
    const auto gradeOf = [&](const std::string& id) { return CarExtensions::FindAnyLevel(levels, id)->GradeType; };
    const GradeType grade = gradeOf(reward.CarId);
    List<Car> others;
    List<Car> ofThatGrade;
    for (const Shared<Car>& car : _cars) {
        // The car being replaced drops out here by itself, because it has no next level.
        if (!hasNextLevel(car) || except.contains(car->Id)) continue;
        others.push_back(car);
        if (gradeOf(car->Id) == grade) ofThatGrade.push_back(car);
    }
    if (others.empty()) return false;
    // Cars of the same grade are preferred; the other grades are used only when there are none.
    if (!ofThatGrade.empty()) others = std::move(ofThatGrade);

    const auto cardValue = [&](GradeType of) {
        return (*std::ranges::find(
                    _params->Boxes->Converts, of,
                    [](const auto& convert) { return BoxConvertTypeExtensions::AsGradeType(convert->ConvertType); }))
            ->HardValue;
    };
    const std::string& carId = others[std::size_t(_generator.Below(int(others.size())))]->Id;
    // The cards keep their total worth. Ten cards worth 5 each become 2.5 cards worth 20, rounded
    // to 3; a single one would give 0.25, which the lower bound lifts to 1.
    const double count = double(reward.Count) * cardValue(grade) / cardValue(gradeOf(carId));
    reward = {BoxRewardType::Car, carId, std::max(1, int(std::lround(count)))};
    return true;
}

Shared<BoxRewardResult> BoxRoll::AsResult(const Reward& reward) const {
    BoxRewardResult result{.Type = reward.Type};
    if (reward.Type != BoxRewardType::Car) {
        result.Surface =
            Share(BoxSurfaceRewardResult{BoxRewardTypeExtensions::AsSurfaceType(reward.Type), reward.Count});
        return Share(std::move(result));
    }
    const auto owned = FindBy(_cars, &Car::Id, reward.CarId);
    // The new count is only a forecast from the owned count; PersistAsync uses the difference
    // between the two numbers.
    if (owned) {
        const int count = owned->Count;
        result.Car = Share(CarRewardResult{owned, true, count, Engine::SaturateToInt32(double(count) + reward.Count)});
    } else {
        // A car not owned yet is built at its lowest level, and PersistAsync takes this record
        // over when it adds the car. The previous count 0 makes the whole reward count as added.
        const Shared<Car> car = Car::Builder()
                                    .Id(reward.CarId)
                                    .Level(CarExtensions::Min(_params->Cars->Levels, reward.CarId))
                                    .SkinId("default")
                                    .Color(ColorType::Blue)
                                    .Count(reward.Count)
                                    .Build();
        result.Car = Share(CarRewardResult{car, false, 0, reward.Count});
    }
    return Share(std::move(result));
}

std::string AsRollLog(const BoxResult& result) {
    std::string log = Engine::Format("<b><color=green>[Box]: Id:{0}, Type:{1}, Seed:{2}</color></b>\n", result.Box->Id,
                                     result.Box->Type, result.SeedIndex);
    std::string collectables;
    for (const Collectable& amount : result.Collectables)
        collectables += (collectables.empty() ? "" : ", ") + Engine::Format("{0}:{1}", amount.Type, amount.Amount);
    log += "[collectables-step]: " + collectables + "\n";

    const auto describe = [](const BoxRewardResult& reward) {
        if (!reward.Car) return Engine::Format("{0}:{1}", reward.Surface->Value, reward.Type);
        const CarRewardResult& car = *reward.Car;
        // Five cards on top of ten owned read as +5:id(10->15).
        return Engine::Format("+{0}:{1}({2}->{3})", car.UpdatedCount - car.PreviousCount, car.Car->Id,
                              car.PreviousCount, car.UpdatedCount);
    };
    for (const Shared<BoxRewardStepResult>& step : result.Steps) {
        log += "[" + step->Pool->Id + "]: ";
        // A step has either a reward or choices, so just one of these two parts writes something.
        if (step->Reward) log += describe(*step->Reward);
        for (std::size_t i = 0; i < step->Choices.size(); ++i)
            log += Engine::Format("choice {0}:", i + 1) + describe(*step->Choices[i]) + " ";
        log += "\n";
    }
    return log;
}

}
