/*
 * Binds IBoxesService to DefaultBoxesService as a single instance in the container, so code that
 * asks for the interface doesn't depend on the class.
 */
#include "services/boxes/register.h"

#include "base/audio_track_service.h"
#include "engine/core/container.h"
#include "framework/context.h"
#include "framework/framework_services.h"
#include "services/boxes/default_boxes_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/activity_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Services {

void RegisterBoxes(Engine::Container& container) {
    container.Single<IBoxesService, DefaultBoxesService>();
}

}
