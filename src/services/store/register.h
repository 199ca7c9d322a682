/*
 * Declares the function that binds the store's services in a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterStore(Engine::Container& container);

}
