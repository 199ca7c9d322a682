#pragma once

#include "engine/core/stream.h"
#include "model/hub.h"

namespace Tavren::Ui {

// How the player leaves a race.
struct RaceContinue {
    bool AdWatched = false;  // which pays extra coins
    Models::TabType Tab = Models::TabType::Hub;
};

// A screen that ends a race: it tells once, after it has closed, where the player goes.
struct IRaceRewardsOverlay {
    virtual ~IRaceRewardsOverlay() = default;
    virtual Engine::Stream<RaceContinue>& ContinueListener() = 0;
};

}
