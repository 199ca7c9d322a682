#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Scenes {

// Every service of the game. The objects of the boot scene that are services have to be awake by then.
void RegisterServices(Engine::Container& container);

}
