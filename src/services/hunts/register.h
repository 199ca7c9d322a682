/*
 * Declares the call that adds the hunt service to a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterHunts(Engine::Container& container);

}
