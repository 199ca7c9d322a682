#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

// What tracks and cars are built from, in races, in the garage and on cards.
void RegisterRaceEngine(Engine::Container& container);

}
