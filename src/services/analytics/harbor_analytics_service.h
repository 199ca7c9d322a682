/*
 * Declares an analytics service that passes events on to the harbor service. Event returns without
 * a result, while RouteAsync collects the context and sends.
 */
#pragma once

#include "engine/core/task.h"
#include "framework/analytics_service.h"

namespace Lumo {
struct IUserService;
}

namespace Tavren::Services {

struct IHarborService;
struct IPilotService;
struct IProgressService;

// Tells the publisher's SDK, with what it wants to know about the player.
class HarborAnalyticsService final : public Lumo::IAnalyticsService {
public:
    HarborAnalyticsService(IHarborService& harborService, Lumo::IUserService& userService,
                           IProgressService& progressService, IPilotService& pilotService)
        : _harborService(harborService),
          _userService(userService),
          _progressService(progressService),
          _pilotService(pilotService) {}

    using IAnalyticsService::Event;
    // The using line above keeps the base class's other Event overloads visible beside this one.
    void Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) override;
    // Player properties are not forwarded.
    void Property(std::shared_ptr<const Lumo::IAnalyticsProperty>) override {}

private:
    Engine::Task<> RouteAsync(std::shared_ptr<const Lumo::IAnalyticsEvent> event);

    // Not owned; all four must outlive any RouteAsync still waiting.
    IHarborService& _harborService;
    Lumo::IUserService& _userService;
    IProgressService& _progressService;
    IPilotService& _pilotService;
};

}
