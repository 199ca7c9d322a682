/*
 * Binds the analytics, advertisement, privacy and haptics interfaces to the classes that implement
 * them. It is one function that only fills the container, with one implementation for each
 * interface except analytics, which has a single and a collection.
 */
#include "services/analytics/register.h"

#include "engine/core/container.h"
#include "framework/framework_services.h"
#include "framework/loading_service.h"
#include "platform/analytics_client.h"
#include "platform/crash_reporter.h"
#include "platform/haptics.h"
#include "services/analytics/amplitude_analytics_service.h"
#include "services/analytics/composite_analytics_service.h"
#include "services/analytics/default_harbor_service.h"
#include "services/analytics/feel_haptic_service.h"
#include "services/analytics/harbor_ads_service.h"
#include "services/analytics/harbor_analytics_service.h"
#include "services/analytics/harbor_privacy_service.h"
#include "services/analytics/local_virtual_ads_service.h"
#include "services/developer/developer_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

void RegisterAnalytics(Engine::Container& container) {
    container.Single<IHarborService, DefaultHarborService>();
    container.Single<Lumo::IPrivacyService, HarborPrivacyService>();
    container.Single<Lumo::IAdsService, HarborAdsService>();
    container.Single<IVirtualAdsService, LocalVirtualAdsService>();
    container.Single<Lumo::IHapticService, FeelHapticService>();
    container.Single<Lumo::IAnalyticsService, CompositeAnalyticsService>();
    // The composite above is the single IAnalyticsService, and these two are the collection under
    // the same interface. A further receiver of events belongs in this list, not in a second
    // Single.
    container.Collection<Lumo::IAnalyticsService, HarborAnalyticsService, AmplitudeAnalyticsService>();
}

}
