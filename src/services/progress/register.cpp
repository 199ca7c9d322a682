/*
 * Binds the progress interfaces to their classes in the container, so that other code can ask for
 * the interface alone.
 */
#include "services/progress/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/default_progress_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "services/progress/migrate_actions.h"
#include "services/progress/rate_us_rule.h"
#include "services/tracks/tracks_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Services {

void RegisterProgress(Engine::Container& container) {
    container.Single<IActivityService, LocalActivityService>();
    container.Single<IVirtualTimeService, LocalVirtualTimeService>();
    container.Single<IProgressService, DefaultProgressService>();
    container.Single<IRateUsService, RateUsService>();
    // Three classes stand behind the same interface here, hence a collection where the others are
    // bound one to one. A further migrate action has to be added to this list to be registered
    // with them.
    container.FreshCollection<Lumo::IMigrateAction, Version12MigrateAction, Version13MigrateAction,
                              RoadGiftsMigrateAction>();
}

}
