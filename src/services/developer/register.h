/*
 * Declares the call that adds the developer switches to a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterDeveloper(Engine::Container& container);

}
