#include "developer/register.h"

#include "developer/default_developer_service.h"
#include "developer/sandbox_loader.h"
#include "engine/core/container.h"
#include "framework/storage_service.h"

namespace Tavren::Services {

void RegisterDeveloper(Engine::Container& container) {
    container.Single<IDeveloperService, DefaultDeveloperService>();
    container.Collection<Lumo::ISceneLoader, SandboxLoader>();
}

}
