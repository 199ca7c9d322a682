/*
 * Declares the events registration, with Container forward-declared to keep includes light.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterEvents(Engine::Container& container);

}
