/*
 * Declares the one call that registers the progress services.
 */
#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

void RegisterProgress(Engine::Container& container);

}
