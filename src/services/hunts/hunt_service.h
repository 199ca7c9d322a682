#pragma once

#include <string>

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The rules of the hunt: steps, boxes, keys and time.
struct IHuntService {
    virtual ~IHuntService() = default;
    virtual Engine::Ready<> StartKeysAsync() = 0;  // a new step, when one is due
    virtual Engine::Ready<> StartIdolsAsync() = 0;
    virtual Engine::Ready<> StepCompleteAsync() = 0;
    virtual Engine::Ready<> CompleteAsync() = 0;
    // The player is owed the special box from now on, and the next hunt may begin.
    virtual Engine::Ready<> ResetAsync() = 0;
    // Takes the keys for one box and notes in the same change that the player is to get what is in it. The keys fly to
    // the target on the screen.
    virtual Engine::Task<> OpenBoxAsync(std::string socketId, Engine::Vector3 target) = 0;
    // Gives what is in an opened box, with the player's choices. Does nothing when that has been done.
    virtual Engine::Ready<> PayAsync(std::string socketId, Models::Shared<Models::BoxResult> result) = 0;
    // What an interrupted opening has left: ends its step, if that is won, and pays the box with its first choices.
    virtual Engine::Ready<> ResumeAsync() = 0;
    virtual Engine::Ready<bool> HasEnoughAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::Box>> IdolBoxAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::Box>> SpecialBoxAsync() = 0;
    virtual Engine::Ready<Engine::Duration> TimeLeftAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::HuntSocket>> CreateSocket(Models::Shared<Models::Box> box) = 0;
};

}
