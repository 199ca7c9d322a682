#pragma once

namespace Engine {
class Container;
}

namespace Platform {

// What stands for the phone and for outside companies. Everything is kept in the player's folder.
void RegisterPlatform(Engine::Container& container);

}
