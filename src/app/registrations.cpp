#include "app/registrations.h"

#include "boxes/register.h"
#include "framework/default_migrate_service.h"
#include "framework/framework_services.h"
#include "framework/local_settings_service.h"
#include "framework/local_user_service.h"
#include "framework/localization_json_service.h"
#include "framework/register.h"
#include "framework/structured_logger_service.h"
#include "framework/url_params_service.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "garage/register.h"
#include "http/default_webbo_service.h"
#include "http/register.h"
#include "model/params.h"
#include "platform/crash_reporter.h"
#include "progress/default_user_bootstrap_service.h"
#include "progress/local_activity_service.h"
#include "progress/progress_service.h"
#include "progress/register.h"
#include "progress/virtual_time_service.h"
#include "race/register.h"
#include "tracks/default_tracks_service.h"
#include "tracks/register.h"

namespace Tavren::Scenes {

using namespace Lumo;
using namespace Tavren::Services;

void RegisterServices(Engine::Container& container) {
    RegisterFramework(container);
    RegisterHttp(container);
    RegisterProgress(container);
    RegisterTracks(container);
    RegisterGarage(container);
    RegisterRace(container);
    RegisterBoxes(container);

    // What starts up, by level, and in this order where levels are equal.
    container.Collection<IBootstrapService, DefaultWebboService, StructuredLoggerService, LocalizationJsonService,
                         LocalSettingsService, LocalUserService, LocalActivityService,
                         UrlParamsService<Models::ParamsWrapper>, DefaultUserBootstrapService, DefaultMigrateService,
                         DefaultTracksService>();
}

}
