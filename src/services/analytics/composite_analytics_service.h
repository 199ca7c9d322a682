#pragma once

#include "engine/core/container.h"
#include "framework/analytics_service.h"

namespace Lumo {
struct ILoggerService;
class ISerializeService;
}

namespace Tavren::Services {

// Hands everything to each analytics service in turn.
class CompositeAnalyticsService final : public Lumo::IAnalyticsService {
public:
    CompositeAnalyticsService(Engine::Many<Lumo::IAnalyticsService> analyticsServices,
                              Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService);

    using IAnalyticsService::Event;
    void Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) override;
    void Property(std::shared_ptr<const Lumo::IAnalyticsProperty> property) override;

private:
    void Log(const char* color, const std::string& name, Engine::AnyMap members);
    void Warn(const std::string& message);

    // They need services that report events themselves, so they are looked up with the first one.
    Engine::Many<Lumo::IAnalyticsService> _analyticsServices;
    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
};

}
