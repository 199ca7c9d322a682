#include "services/analytics/composite_analytics_service.h"

#include "engine/core/format.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/utils/rich_host.h"

namespace Tavren::Services {

using Engine::Any;

CompositeAnalyticsService::CompositeAnalyticsService(Engine::Many<Lumo::IAnalyticsService> analyticsServices,
                                                     Lumo::ILoggerService& loggerService,
                                                     Lumo::ISerializeService& serializeService)
    : _analyticsServices(std::move(analyticsServices)),
      _loggerService(loggerService),
      _serializeService(serializeService) {}

void CompositeAnalyticsService::Event(std::shared_ptr<const Lumo::IAnalyticsEvent> event) {
    try {
        if (_analyticsServices.Size() == 0) return Warn("no services to forward event, ignoring...");
        if (!event) return Warn("null event");
        Log("green", event->Name(), {{"Name", event->Name()}, {"Args", event->Args() ? Any(*event->Args()) : Any()}});
        for (Lumo::IAnalyticsService& service : _analyticsServices)
            service.Event(event);
    } catch (...) {
        Warn("Exception while sending event " + Engine::Describe(std::current_exception()).Message);
    }
}

void CompositeAnalyticsService::Property(std::shared_ptr<const Lumo::IAnalyticsProperty> property) {
    try {
        if (_analyticsServices.Size() == 0) return Warn("no services to forward property, ignoring...");
        if (!property) return Warn("null property");
        Log("cyan", property->Key(), {{"Key", property->Key()}, {"Value", property->Value()}});
        for (Lumo::IAnalyticsService& service : _analyticsServices)
            service.Property(property);
    } catch (...) {
        Warn("Exception while setting property " + Engine::Describe(std::current_exception()).Message);
    }
}

void CompositeAnalyticsService::Log(const char* color, const std::string& name, Engine::AnyMap members) {
    const std::string json = _serializeService.AsStringUnsafe(Any(std::move(members)));
    if (Utils::RichHost::IsAnyEditor())
        _loggerService.Info(Engine::Format("[Analytics]: <b><color={0}>{1}</color></b> -> {2}", color, name, json));
    else
        _loggerService.Debug("[Analytics]: " + json);
}

void CompositeAnalyticsService::Warn(const std::string& message) {
    _loggerService.Warning("[Analytics]: " + message);
}

}
