#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/any.h"

namespace Lumo {

struct IAnalyticsEvent {
    virtual ~IAnalyticsEvent() = default;
    virtual const std::string& Name() const = 0;
    virtual const std::optional<Engine::AnyMap>& Args() const = 0;  // nothing for an event without arguments
};

struct IAnalyticsProperty {
    virtual ~IAnalyticsProperty() = default;
    virtual const std::string& Key() const = 0;
    virtual const Engine::Any& Value() const = 0;
};

// Send and forget: returns at once and never raises.
class IAnalyticsService {
public:
    virtual ~IAnalyticsService() = default;
    virtual void Event(std::shared_ptr<const IAnalyticsEvent> event) = 0;
    virtual void Property(std::shared_ptr<const IAnalyticsProperty> property) = 0;

    // analytics.Event(MetaCarLevelUp(id, level, cost));
    template <std::derived_from<IAnalyticsEvent> E>
    void Event(E event) {
        Event(std::shared_ptr<const IAnalyticsEvent>(std::make_shared<const E>(std::move(event))));
    }
};

}
