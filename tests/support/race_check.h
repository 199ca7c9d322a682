#pragma once

#include "support/race_world.h"

namespace Tavren::Services {

// What is wrong with a worked-out race; empty when it is sound.
std::string RaceProblem(const RaceResult& result, int rivalsCount);

// Many races: all tracks, players from much too weak to much too strong, every third race with a pool strategy of its
// own. Gives the races that ended on each place, from 1, and raises an error for the first unsound one.
struct RaceStatistics {
    std::array<int, 7> PlayerPlaces{};
    float SmallestLead = 1000.0f;  // of the planned winner, in seconds
    float LargestLead = 0.0f;
};
RaceStatistics SimulateRaces(RaceWorld& world, int count);

}
