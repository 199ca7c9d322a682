/*
 * Starts the registered bootstrap services in ascending level. BootstrapAsync goes through the
 * four named levels, and each pass asks the container anew, sorts by level and awaits the services
 * that are due one by one. An exception from a service ends the pass and the passes after it.
 */
#include "framework/component_root_behaviour.h"

#include <algorithm>

#include "engine/core/container.h"
#include "engine/core/format.h"
#include "engine/core/type_name.h"
#include "framework/logger_service.h"
#include "framework/unsafe_context_container.h"

namespace Lumo {

namespace {

using Services = std::vector<std::shared_ptr<IBootstrapService>>;

Services ByLevel(Engine::Container& container) {
    Services services = container.GetAll<IBootstrapService>();
    std::ranges::stable_sort(services, {}, [](const auto& service) { return service->Level(); });
    return services;
}

}

Engine::Container& ComponentRootBehaviour::Container() const {
    return UnsafeContextContainer::Instance().Container();
}

Engine::Task<> ComponentRootBehaviour::BootstrapAsync() {
    using enum InitializeLevelType;
    for (const InitializeLevelType level : {Independent, Essential, Default, User})
        co_await BootstrapLevelAsync(level);
}

Engine::Task<> ComponentRootBehaviour::BootstrapLevelAsync(InitializeLevelType level) {
    Services due = ByLevel(Container());
    // Takes everything up to the level, not just the services that stand on it. A service at 101
    // is left out at Default, which is 100, and starts with User; one above 1000 isn't started by
    // these passes.
    std::erase_if(due, [&](const auto& service) { return service->Level() > int(level) || service->Initialized(); });
    for (const auto& service : due)
        co_await service->InitializeAsync();
}

void ComponentRootBehaviour::InspectBootstrapLevels() {
    ILoggerService& logger = Container().Get<ILoggerService>();
    logger.Info("[Bootstrap]: Inspect bootstrap services...");
    for (const auto& service : ByLevel(Container())) {
        const IBootstrapService& one = *service;
        logger.Info(
            Engine::Format("[Bootstrap]: Level: {0} Service: {1}", one.Level(), Engine::ShortTypeName(typeid(one))));
    }
    logger.Info("[Bootstrap]: Inspect bootstrap services... Done.");
}

}
