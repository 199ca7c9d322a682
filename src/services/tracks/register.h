/*
 * Declares the function that binds the tracks service in a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterTracks(Engine::Container& container);

}
