#pragma once

#include "model/wheel.h"

// Decided before the fortune wheel moves: what the player wins, and in which order the rewards pass.
namespace Tavren::Services::WheelDraw {

// Where the winner stands among so many; there must be 14 at least.
int RewardIndex(int poolsCount);
// By weight.
Models::Shared<Models::WheelValuePool> Reward(const Models::List<Models::WheelValuePool>& pools);
// In random order, with the winner in its place and the legendary rewards spread out: near the winner to tease, but
// away from a legendary one.
Models::List<Models::WheelValuePool> SortedValues(const Models::List<Models::WheelValuePool>& pools,
                                                  const Models::Shared<Models::WheelValuePool>& winner,
                                                  int rewardIndex);

}
