#pragma once

#include <string>

#include "engine/core/enum.h"
#include "engine/core/task.h"

namespace Lumo {

enum class PlacementType { Banner, Interstitial, Rewarded };
ENUM_NAMES(PlacementType, Banner, Interstitial, Rewarded)

// A spot of the game where an advertisement can be shown.
struct IAdPlacement {
    virtual ~IAdPlacement() = default;
    virtual const std::string& Name() const = 0;
    virtual PlacementType Type() const = 0;
};
using AdPlacementPtr = std::shared_ptr<const IAdPlacement>;

struct IAdsService {
    virtual ~IAdsService() = default;
    virtual bool Available(const IAdPlacement& placement) = 0;
    virtual void Banner(bool isEnabled) = 0;
    // Finishes when the advertisement has closed, or at once when none is shown.
    virtual Engine::Task<> InterstitialAsync(AdPlacementPtr placement) = 0;
    // True as soon as the reward is earned: pay it at once, since the player may end the game now. The advertisement
    // still covers everything; wait for its end with ClosedAsync before you show what came of it.
    virtual Engine::Task<bool> RewardedAsync(AdPlacementPtr placement) = 0;
    virtual Engine::Task<> ClosedAsync() { return {}; }
    // Off for players who bought the game free of advertisements.
    virtual Engine::Ready<> ImplicitEnableAsync(bool isEnabled) = 0;
    virtual Engine::Ready<bool> ImplicitEnabledAsync() = 0;
};

}
