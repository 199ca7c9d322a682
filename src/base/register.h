#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

// All but the objects of the boot scene: those belong to the composition root.
void RegisterFramework(Engine::Container& container);

}
