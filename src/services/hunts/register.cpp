/*
 * Binds the hunt interface to DefaultHuntService in the container, so that users such as the pilot
 * service depend on the interface alone.
 */
#include "services/hunts/register.h"

#include "common/collectables_service.h"
#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "services/boxes/boxes_service.h"
#include "services/hunts/default_hunt_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

void RegisterHunts(Engine::Container& container) {
    container.Single<IHuntService, DefaultHuntService>();
}

}
