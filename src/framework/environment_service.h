#pragma once

#include <string>

#include "engine/core/enum.h"

namespace Lumo {

enum class EnvironmentType { Develop, Stage, Master };
ENUM_NAMES(EnvironmentType, Develop, Stage, Master)

enum class LogLevelType { Verbose, Debug, Info, Warning, Error };
ENUM_NAMES(LogLevelType, Verbose, Debug, Info, Warning, Error)

// In which build environment the game runs. Never changes.
struct IEnvironmentService {
    virtual ~IEnvironmentService() = default;
    virtual EnvironmentType Type() const = 0;
    virtual LogLevelType LogLevel() const = 0;  // lower ones aren't written
    virtual bool Debug() const = 0;
    virtual std::string Version() const = 0;
};

}
