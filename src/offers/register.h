/*
 * Declares the offers registration; a reference needs no more than Container's forward
 * declaration.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterOffers(Engine::Container& container);

}
