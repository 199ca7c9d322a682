#pragma once

#include <string>

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The rules of the hunt: steps, boxes, keys and time.
struct IHuntService {
    virtual ~IHuntService() = default;
    virtual Engine::Task<> StartKeysAsync() = 0;  // a new step, when one is due
    virtual Engine::Task<> StartIdolsAsync() = 0;
    virtual Engine::Task<> StepCompleteAsync() = 0;
    virtual Engine::Task<> CompleteAsync() = 0;
    // The player is owed the special box from now on, and the next hunt may begin.
    virtual Engine::Task<> ResetAsync() = 0;
    // Takes the keys for one box and notes in the same change that the player is to get what is in it. The keys fly to
    // the target on the screen.
    virtual Engine::Task<> OpenBoxAsync(std::string socketId, Engine::Vector3 target) = 0;
    // Gives what is in an opened box, with the player's choices. Does nothing when that has been done.
    virtual Engine::Task<> PayAsync(std::string socketId, Models::Shared<Models::BoxResult> result) = 0;
    // What an interrupted opening has left: ends its step, if that is won, and pays the box with its first choices.
    virtual Engine::Task<> ResumeAsync() = 0;
    virtual Engine::Task<bool> HasEnoughAsync() = 0;
    virtual Engine::Task<Models::Shared<Models::Box>> IdolBoxAsync() = 0;
    virtual Engine::Task<Models::Shared<Models::Box>> SpecialBoxAsync() = 0;
    virtual Engine::Task<Engine::Duration> TimeLeftAsync() = 0;
    virtual Engine::Task<Models::Shared<Models::HuntSocket>> CreateSocket(Models::Shared<Models::Box> box) = 0;
};

}
