#pragma once

#include <string>

#include "model/collectable.h"
#include "model/properties.h"

namespace Lumo {
class IAnalyticsService;
}

namespace Tavren::Services {

enum class ResourceSourceType;

// What event races and the fortune wheel give at once: a currency or cards of a car. Boxes have to be opened first.
class RewardGrant {
public:
    // Adds the reward, if there is one, to the changed record of the player.
    RewardGrant(const Models::Shared<Models::EventReward>& reward, const Models::Properties& player,
                const Models::ParamsWrapper& params, Models::Properties::Builder& changed);
    // Once the record is saved: the publisher is told what the player had before.
    void Report(Lumo::IAnalyticsService& analytics, ResourceSourceType source) const;

private:
    std::optional<Models::Collectable> _received;
    std::string _newCarId;
};

}
