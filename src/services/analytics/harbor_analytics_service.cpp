/*
 * Forwards analytics events to the harbor service. Events without a route are dropped before any
 * work is done; for the others the player, the league and the pilot's score are gathered first.
 */
#include "services/analytics/harbor_analytics_service.h"

#include "model/pilot.h"
#include "model/player.h"
#include "model/progress.h"
#include "services/analytics/harbor_routes.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Services {

void HarborAnalyticsService::Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) {
    if (HarborRoutes::Match(*event)) Engine::Start(RouteAsync(std::move(event)));
}

// The pointer is taken by value, so the event stays alive across both waits.
Engine::Task<> HarborAnalyticsService::RouteAsync(std::shared_ptr<const Lumo::IAnalyticsEvent> event) {
    HarborAnalyticsContext context{.Properties = Models::PlayerOf(_userService)};
    context.LeagueType = (co_await _progressService.CurrentLeagueAsync())->Type;
    context.BaseMetaScore = (co_await _pilotService.CurrentAsync())->DisplayMetaScore();
    HarborRoutes::Route(*event, context, _harborService);
}

}
