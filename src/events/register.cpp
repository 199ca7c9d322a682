/*
 * Registers DefaultEventsService as the implementation behind IEventsService, so that whoever asks
 * this container for the interface needn't know the class.
 */
#include "events/register.h"

#include "boxes/boxes_service.h"
#include "engine/core/container.h"
#include "events/default_events_service.h"
#include "framework/framework_services.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "progress/progress_service.h"
#include "progress/virtual_time_service.h"
#include "tracks/tracks_service.h"

namespace Tavren::Services {

void RegisterEvents(Engine::Container& container) {
    container.Single<IEventsService, DefaultEventsService>();
}

}
