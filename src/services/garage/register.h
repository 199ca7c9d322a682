/*
 * Declares the call that adds the garage services to a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterGarage(Engine::Container& container);

}
