#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The fortune wheel after event races.
struct IWheelService {
    virtual ~IWheelService() = default;
    // Pays another spin in hard currency and grants what it wins, in one change. False: can't be paid.
    virtual Engine::Ready<bool> TryCompleteNextSpinAsync(int price, Models::Shared<Models::EventReward> reward) = 0;
    virtual Engine::Ready<Models::Shared<Models::EventReward>> ToEventRewardAsync(
        Models::Shared<Models::WheelRewardValue> value) = 0;
    virtual Engine::Ready<Models::List<Models::EventReward>> PreviewListAsync() = 0;
    virtual Engine::Ready<Models::List<Models::EventReward>> RewardsListAsync() = 0;
    // A box is owed until it is opened.
    virtual Engine::Ready<> ApplyRewardAsync(Models::Shared<Models::EventReward> reward) = 0;
};

}
