#pragma once

#include <memory>

namespace Engine {
class Container;
}

namespace Lumo {

struct IContext;

// The one service container of the process, for those that no container builds: behaviours of scenes.
class UnsafeContextContainer {
public:
    static UnsafeContextContainer& Instance();

    Engine::Container& Container();     // made on first use
    IContext& UnsafeContextInstance();  // resolved on first use, and kept
    // Ends all services. After the world: their flows go with that.
    void Dispose();

private:
    std::unique_ptr<Engine::Container> _container;
    IContext* _unsafeInstance = nullptr;
};

}
