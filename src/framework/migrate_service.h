#pragma once

#include <string>

#include "engine/core/task.h"
#include "engine/core/version.h"

namespace Lumo {

// One change of what older versions stored; runs at each start until it has succeeded once on this device.
struct IMigrateAction {
    virtual ~IMigrateAction() = default;
    virtual std::string Id() const = 0;
    virtual Engine::VersionRange Versions() const = 0;  // of the application, for which it runs
    virtual Engine::Task<> ApplyAsync() = 0;
};

struct IMigrateService {
    virtual ~IMigrateService() = default;
};

}
