#pragma once

#include "engine/scene/object.h"
#include "framework/bootstrap_service.h"

namespace Engine {
class Container;
}

namespace Lumo {

// Base of the composition root: the place where services get their implementations, and where they start.
class ComponentRootBehaviour : public Engine::Behaviour {
public:
    Engine::Container& Container() const;
    virtual void Initialize() = 0;  // registers everything

    // Every service that takes part in the start-up, one after the other, in ascending level; equal levels in the
    // order of their registration. Ends with the first failure.
    Engine::Task<> BootstrapAsync();
    Engine::Task<> BootstrapLevelAsync(InitializeLevelType level);
    void InspectBootstrapLevels();  // to the log
};

}
