#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/core/random.h"
#include "engine/core/task.h"
#include "model/box_result.h"
#include "model/params.h"

namespace Tavren::Services {

struct ICarService;

// Rolls boxes. All draws of one box come from one generator in a fixed order, so that the same seed and player record
// give the same box; only the surface of "any surface" is drawn apart.
class BoxRoll {
public:
    BoxRoll(Models::Shared<Models::ParamsWrapper> params, Models::List<Models::Car> cars,
            Models::Shared<Models::League> league, ICarService& carService, int seedIndex);

    Engine::Ready<Models::Shared<Models::BoxResult>> RollAsync(Models::Shared<Models::Box> box);

private:
    // What a step gives, before the record of it is made.
    struct Reward {
        Models::BoxRewardType Type = Models::BoxRewardType::None;
        std::string CarId;
        int Count = 0;
    };
    struct Step {
        Models::Shared<Models::BoxStepsPool> Pool;
        std::vector<Reward> Rewards;  // two to choose from, or one

        const Reward* SingleCar() const {
            return Rewards.size() == 1 && Rewards[0].Type == Models::BoxRewardType::Car ? &Rewards[0] : nullptr;
        }
    };
    struct Value {
        Models::Shared<Models::BoxStepsPool> Pool;
        Models::BoxPoolValue Selected;
        int Count = 0;
    };

    Models::CompositeCollectable RollCollectables(const Models::Box& box);
    std::vector<Value> RollValues(const Models::Box& box);
    Engine::Ready<std::vector<Reward>> RewardsAsync(Value value);
    static std::vector<Step> MergeDuplicates(std::vector<Step> steps);
    // A bonus is paid for, and a choice has to matter, but a car at its top level has no use for cards: another one
    // gets cards of the same worth. Drawn after everything else in the box. False when no other car has a next level.
    bool MakeUseful(Reward& reward, const std::set<std::string>& except = {});
    void MakeChoicesUseful(std::vector<Step>& steps);  // with cars that the box gives nowhere else
    Models::Shared<Models::BoxRewardResult> AsResult(const Reward& reward) const;

    Models::Shared<Models::ParamsWrapper> _params;
    Models::List<Models::Car> _cars;
    ICarService& _carService;
    int _seedIndex;
    Engine::Random _generator;
    Models::Shared<Models::League> _league;
};

// For the developer's console.
std::string AsRollLog(const Models::BoxResult& result);

}
