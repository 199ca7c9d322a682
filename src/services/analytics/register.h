#pragma once

namespace Engine {
class Container;
}

namespace Tavren::Services {

// Analytics, advertisements, privacy and haptics.
void RegisterAnalytics(Engine::Container& container);

}
