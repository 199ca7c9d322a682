#pragma once

#include "model/record_builder.h"

namespace Tavren::Models {

// In which form the player is asked to rate the game.
enum class RateUsType {
    Undefined,
    Native,  // by the platform
    Custom
};
ENUM_NAMES(RateUsType, Undefined, Native, Custom)

struct RateIndex {
    bool Clicked = false;        // the player has answered; never ask again
    int LastRaceIndexShown = 0;  // races played when the prompt was last shown
    int Closings = 0;            // of the prompt, without an answer

    static void Describe(Engine::Description<RateIndex>& type);
};

}
