/*
 * Ties two interfaces to their default classes in the container, so that code which asks for
 * IEventsService or IWheelService needs neither implementation; this is the place to swap one.
 */
#include "services/events/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "services/boxes/boxes_service.h"
#include "services/events/default_events_service.h"
#include "services/events/default_wheel_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Services {

void RegisterEvents(Engine::Container& container) {
    container.Single<IEventsService, DefaultEventsService>();
    container.Single<IWheelService, DefaultWheelService>();
}

}
