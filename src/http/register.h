#pragma once

namespace Engine {
class Container;
}

// Needs an ILoggerService.
void RegisterHttp(Engine::Container& container);
