/*
 * Declares the function that registers the hub's services.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterHub(Engine::Container& container);

}
