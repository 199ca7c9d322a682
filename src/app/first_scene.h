#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Container;
}

namespace Tavren::Scenes {

// Where the game begins once everything has started up: in a race that a developer has written down, in a new player's
// first race, or in the hub.
class FirstScene {
public:
    explicit FirstScene(Engine::Container& services) : _services(services) {}
    // The description may be null.
    Engine::Task<> OpenAsync(Models::Shared<Models::SandboxContext> sandbox);

private:
    Engine::Task<> OpenSandboxAsync(Models::Shared<Models::SandboxContext> sandbox);
    Engine::Task<> OpenFirstRaceAsync();

    Engine::Container& _services;
};

}
