/*
 * Binds the box interfaces to their classes in the container, so other code can depend on the
 * interfaces alone.
 */
#include "boxes/register.h"

#include "base/audio_track_service.h"
#include "boxes/default_boxes_service.h"
#include "boxes/default_boxes_ui_service.h"
#include "engine/core/container.h"
#include "framework/context.h"
#include "framework/framework_services.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "progress/activity_service.h"
#include "progress/progress_service.h"

namespace Tavren::Services {

void RegisterBoxes(Engine::Container& container) {
    // The UI service below takes an IBoxesService in its constructor, which this line provides.
    container.Single<IBoxesService, DefaultBoxesService>();
    container.Single<IBoxesUiService, DefaultBoxesUiService>();
}

}
