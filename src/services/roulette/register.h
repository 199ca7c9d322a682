/*
 * Declares the function that adds the roulette service to a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterRoulette(Engine::Container& container);

}
