/*
 * Declares the dice registration; a forward declaration of the container suffices.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterDice(Engine::Container& container);

}
