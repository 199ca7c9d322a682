/*
 * Fills the container with the game's services. Each module adds its own through its Register
 * function; what is left here are the two registrations that name classes directly, the check on
 * the parameters and the collection of services that start up, which is why so many concrete
 * headers are included. In that collection, position matters only between equal levels:
 * LocalSettingsService would start before LocalUserService if their levels were the same,
 * otherwise the levels decide.
 */
#include "app/registrations.h"

#include "base/audio_track_service.h"
#include "base/local_user_service.h"
#include "base/localization_json_service.h"
#include "base/register.h"
#include "base/url_params_service.h"
#include "data_rules/dead_end_check.h"
#include "framework/context.h"
#include "framework/default_migrate_service.h"
#include "framework/framework_services.h"
#include "framework/loading_service.h"
#include "framework/local_settings_service.h"
#include "framework/structured_logger_service.h"
#include "http/default_webbo_service.h"
#include "http/register.h"
#include "model/params.h"
#include "platform/analytics_client.h"
#include "platform/crash_reporter.h"
#include "platform/haptics.h"
#include "platform/register.h"
#include "race_engine/register.h"
#include "screens/boxes/default_boxes_ui_service.h"
#include "screens/hub/register.h"
#include "screens/store/register.h"
#include "services/analytics/amplitude_analytics_service.h"
#include "services/analytics/default_harbor_service.h"
#include "services/analytics/feel_haptic_service.h"
#include "services/analytics/register.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/register.h"
#include "services/developer/register.h"
#include "services/dice/register.h"
#include "services/events/register.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/garage/register.h"
#include "services/hunts/register.h"
#include "services/progress/clock_mending_service.h"
#include "services/progress/content_mending_service.h"
#include "services/progress/default_user_bootstrap_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/register.h"
#include "services/progress/virtual_time_service.h"
#include "services/race/register.h"
#include "services/roulette/register.h"
#include "services/store/lazy_store_service.h"
#include "services/store/register.h"
#include "services/store/store_providers.h"
#include "services/tracks/default_tracks_service.h"
#include "services/tracks/register.h"
#include "services/tutorial/register.h"

namespace Tavren::Scenes {

using namespace Lumo;
using namespace Tavren::Services;

// RootBehaviour::Initialize calls this after adding the crash reporter and before Verify, so
// whatever is registered here is part of that verification. A new module needs its call here, and
// a service with work to do at the start also needs its place in the collection at the end.
void RegisterServices(Engine::Container& container) {
    // None of these calls returns anything to test. An exception from one leaves the container
    // half filled and goes up through Initialize to the handler in StartAsync, which shows it.
    Platform::RegisterPlatform(container);
    RegisterFramework(container);
    RegisterHttp(container);
    RegisterAnalytics(container);
    RegisterDeveloper(container);
    RegisterProgress(container);
    RegisterTracks(container);
    RegisterRaceEngine(container);
    RegisterGarage(container);
    RegisterRace(container);
    RegisterHub(container);
    RegisterBoxes(container);
    RegisterEvents(container);
    RegisterHunts(container);
    RegisterDice(container);
    RegisterRoulette(container);
    RegisterStore(container);
    // The store takes two calls, as the register headers of services/store and screens/store are
    // separate; leaving out either one drops that half.
    RegisterStoreScreens(container);
    RegisterTutorial(container);

    // The interface is a template, so this check stands for ParamsWrapper alone; parameters of
    // another type would need a line of their own.
    container.Single<IParamsCheck<Models::ParamsWrapper>, Data::DeadEndCheck>();
    // What starts up, by level, and in this order where levels are equal.
    container.Collection<IBootstrapService, DefaultWebboService, StructuredLoggerService, DefaultHarborService,
                         LocalizationJsonService, LocalSettingsService, LocalUserService, LocalActivityService,
                         UrlParamsService<Models::ParamsWrapper>, ClockMendingService, ContentMendingService,
                         DefaultUserBootstrapService, FeelHapticService, LazyStoreService, AmplitudeAnalyticsService,
                         DefaultMigrateService, DefaultTracksService>();
}

}
