/*
 * Declares the function that adds the tutorial service to a container.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterTutorial(Engine::Container& container);

}
