#pragma once

#include "model/forward.h"

namespace Tumble {

class CarVariantScript;

// From this share of the race on, the player is wanted on this place.
struct RacePlace_Info {
    int TargetPlace = 0;  // from 1; 0 or less: anywhere
    float StartPercent = 0.0f;
};

// What the race scene hands to the race engine.
struct RaceData {
    Tavren::Models::Shared<Tavren::Models::Track> Track;
    int CarCount = 0;  // with the player's
    bool Duel = false;
    std::optional<bool> UseDynamicBalance = true;  // only an explicit false switches it off
    int StartPlace = 1;                            // of the player on the grid, from 1
    std::vector<RacePlace_Info> RacePlacesStats;   // in the order of the race
};

}
