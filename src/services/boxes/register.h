/*
 * Declares the call that adds the boxes service to a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterBoxes(Engine::Container& container);

}
