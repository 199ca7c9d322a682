#pragma once

#include "engine/core/enum.h"
#include "engine/core/task.h"

namespace Lumo {

// Named levels of the start-up. A service may stand anywhere between them.
enum class InitializeLevelType { Independent = -100, Essential = 0, Default = 100, User = 1000 };
ENUM_NAMES(InitializeLevelType, Independent, Essential, Default, User)

// Initialized once at start-up, one service after the other, in ascending level.
struct IBootstrapService {
    virtual ~IBootstrapService() = default;
    virtual Engine::Task<> InitializeAsync() = 0;
    virtual bool Initialized() const = 0;
    virtual int Level() const = 0;
};

}
