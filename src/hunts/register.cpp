/*
 * Binds the hunt interface to its implementation in the container, so that users of the hunt need
 * only IHuntService.
 */
#include "hunts/register.h"

#include "boxes/boxes_service.h"
#include "common/collectables_service.h"
#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "hunts/default_hunt_service.h"
#include "progress/virtual_time_service.h"

namespace Tavren::Services {

void RegisterHunts(Engine::Container& container) {
    container.Single<IHuntService, DefaultHuntService>();
}

}
