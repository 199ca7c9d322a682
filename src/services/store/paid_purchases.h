#pragma once

#include "engine/core/stream.h"
#include "model/forward.h"

namespace Tavren::Services {

// How the store and the grant make sure that whatever is paid is granted exactly once, wherever the game ends. A
// purchase enters the player's history as an owed one. The grant clears that mark in the same change of the player that
// brings the goods, writes it to the disk, and only then is the platform told; until then it delivers again at every
// start.
struct IPaidPurchases {
    virtual ~IPaidPurchases() = default;
    // Paid for real money while nobody waited, or in an earlier run.
    virtual Engine::Stream<Models::Shared<Models::Purchase>>& UnclaimedListener() = 0;
    // The grant is on the disk.
    virtual void Confirm(const Models::Purchase& purchase) = 0;
};

}
