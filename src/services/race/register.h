/*
 * Declares the one function that registers the race services with a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterRace(Engine::Container& container);

}
