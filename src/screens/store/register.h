/*
 * Declares the function that registers the store's services in a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterStoreScreens(Engine::Container& container);

}
