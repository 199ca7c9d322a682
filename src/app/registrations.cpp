#include "app/registrations.h"

#include "analytics/amplitude_analytics_service.h"
#include "analytics/default_harbor_service.h"
#include "analytics/feel_haptic_service.h"
#include "analytics/register.h"
#include "base/audio_track_service.h"
#include "base/local_user_service.h"
#include "base/localization_json_service.h"
#include "base/register.h"
#include "base/url_params_service.h"
#include "boxes/boxes_service.h"
#include "boxes/default_boxes_ui_service.h"
#include "boxes/register.h"
#include "data_rules/dead_end_check.h"
#include "developer/register.h"
#include "dice/register.h"
#include "events/register.h"
#include "framework/context.h"
#include "framework/default_migrate_service.h"
#include "framework/framework_services.h"
#include "framework/loading_service.h"
#include "framework/local_settings_service.h"
#include "framework/structured_logger_service.h"
#include "garage/car_service.h"
#include "garage/pilot_service.h"
#include "garage/register.h"
#include "http/default_webbo_service.h"
#include "http/register.h"
#include "hub/register.h"
#include "hunts/register.h"
#include "model/params.h"
#include "offers/register.h"
#include "platform/analytics_client.h"
#include "platform/crash_reporter.h"
#include "platform/haptics.h"
#include "platform/register.h"
#include "progress/clock_mending_service.h"
#include "progress/default_user_bootstrap_service.h"
#include "progress/local_activity_service.h"
#include "progress/progress_service.h"
#include "progress/register.h"
#include "progress/virtual_time_service.h"
#include "race/register.h"
#include "roulette/register.h"
#include "store/lazy_store_service.h"
#include "store/register.h"
#include "store/store_providers.h"
#include "tracks/default_tracks_service.h"
#include "tracks/register.h"
#include "tutorial/register.h"

namespace Tavren::Scenes {

using namespace Lumo;
using namespace Tavren::Services;

void RegisterServices(Engine::Container& container) {
    Platform::RegisterPlatform(container);
    RegisterFramework(container);
    RegisterHttp(container);
    RegisterAnalytics(container);
    RegisterDeveloper(container);
    RegisterProgress(container);
    RegisterTracks(container);
    RegisterGarage(container);
    RegisterRace(container);
    RegisterHub(container);
    RegisterBoxes(container);
    RegisterEvents(container);
    RegisterHunts(container);
    RegisterDice(container);
    RegisterRoulette(container);
    RegisterStore(container);
    RegisterOffers(container);
    RegisterTutorial(container);

    container.Single<IParamsCheck<Models::ParamsWrapper>, Data::DeadEndCheck>();
    // What starts up, by level, and in this order where levels are equal.
    container.Collection<IBootstrapService, DefaultWebboService, StructuredLoggerService, DefaultHarborService,
                         LocalizationJsonService, LocalSettingsService, LocalUserService, LocalActivityService,
                         UrlParamsService<Models::ParamsWrapper>, ClockMendingService, DefaultUserBootstrapService,
                         FeelHapticService, LazyStoreService, AmplitudeAnalyticsService, DefaultMigrateService,
                         DefaultTracksService>();
}

}
