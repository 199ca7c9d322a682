#pragma once

#include "engine/core/subscription.h"
#include "framework/analytics_service.h"
#include "framework/bootstrap_service.h"

namespace Lumo {
struct IEnvironmentService;
struct ILoggerService;
struct IUserService;
}
namespace Platform {
class IAnalyticsClient;
}

namespace Tavren::Services {

struct IHarborService;

// Sends every event to a product-analytics service, for a sample of the players. Who is in it is drawn once and kept.
class AmplitudeAnalyticsService final : public Lumo::IAnalyticsService, public Lumo::IBootstrapService {
public:
    static constexpr const char* GroupName = "ab_test_group";
    static constexpr const char* ExceptionEvent = "dm_Base_exception";
    static constexpr std::size_t NotesLength = 1024;  // letters of an error

    AmplitudeAnalyticsService(IHarborService& harborService, Lumo::IUserService& userService,
                              Lumo::ILoggerService& loggerService, Lumo::IEnvironmentService& environmentService,
                              Platform::IAnalyticsClient& client);
    ~AmplitudeAnalyticsService() override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(Lumo::InitializeLevelType::Default); }

    using IAnalyticsService::Event;
    void Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) override;
    void Property(std::shared_ptr<const Lumo::IAnalyticsProperty> property) override;

private:
    Engine::Task<bool> DrawAsync();
    void Begin();
    void ReportErrors();

    IHarborService& _harborService;
    Lumo::IUserService& _userService;
    Lumo::ILoggerService& _loggerService;
    Lumo::IEnvironmentService& _environmentService;
    Platform::IAnalyticsClient& _client;
    bool _isInitialized = false;
    bool _isEnabled = false;
    bool _isUserKnown = false;
    Engine::SubscriptionSlot _users;
    std::function<void()> _endListening;
};

}
