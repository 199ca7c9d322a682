/*
 * Binds ITutorialService to DefaultTutorialService, so that its users need to know the interface
 * only.
 */
#include "services/tutorial/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "services/tutorial/default_tutorial_service.h"

namespace Tavren::Services {

void RegisterTutorial(Engine::Container& container) {
    container.Single<ITutorialService, DefaultTutorialService>();
}

}
