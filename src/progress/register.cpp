/*
 * Tells the container which classes stand behind the progress, activity, virtual time and rating
 * interfaces, and adds the migrations as a collection. Nothing is built by hand here; constructor
 * arguments are left to the container.
 */
#include "progress/register.h"

#include "boxes/boxes_service.h"
#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "hunts/hunt_service.h"
#include "progress/default_progress_service.h"
#include "progress/local_activity_service.h"
#include "progress/local_virtual_time_service.h"
#include "progress/migrate_actions.h"
#include "progress/rate_us_rule.h"
#include "tracks/tracks_service.h"
#include "tutorial/tutorial_service.h"

namespace Tavren::Services {

void RegisterProgress(Engine::Container& container) {
    container.Single<IActivityService, LocalActivityService>();
    container.Single<IVirtualTimeService, LocalVirtualTimeService>();
    container.Single<IProgressService, DefaultProgressService>();
    container.Single<IRateUsService, RateUsService>();
    // Several types share one interface here, where Single binds one type to each.
    container.FreshCollection<Lumo::IMigrateAction, Version12MigrateAction, Version13MigrateAction,
                              RoadGiftsMigrateAction>();
}

}
