/*
 * Binds IDeveloperService to its store-backed class as a single instance in the container.
 */
#include "services/developer/register.h"

#include "engine/core/container.h"
#include "framework/storage_service.h"
#include "services/developer/default_developer_service.h"

namespace Tavren::Services {

void RegisterDeveloper(Engine::Container& container) {
    container.Single<IDeveloperService, DefaultDeveloperService>();
}

}
