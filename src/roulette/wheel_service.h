/*
 * Sets the contract for the wheel. Rewards travel as EventReward: ToEventRewardAsync makes one
 * from a configured value, the lists return them, and ApplyRewardAsync takes one.
 */
#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The fortune wheel after event races.
struct IWheelService {
    // Lets an implementation be destroyed through this interface.
    virtual ~IWheelService() = default;
    virtual Engine::Task<bool> TryCompleteNextSpinAsync(int price) = 0;  // false: can't be paid
    virtual Engine::Task<Models::Shared<Models::EventReward>> ToEventRewardAsync(
        Models::Shared<Models::WheelRewardValue> value) = 0;
    virtual Engine::Task<Models::List<Models::EventReward>> PreviewListAsync() = 0;
    virtual Engine::Task<Models::List<Models::EventReward>> RewardsListAsync() = 0;
    virtual Engine::Task<> ApplyRewardAsync(Models::Shared<Models::EventReward> reward) = 0;
};

}
