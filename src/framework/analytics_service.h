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

// Base of every event. Events keep what they were made from in typed members, for services that have calls of their own
// for it; only the name and the arguments are written out.
class NamedAnalyticsEvent : public IAnalyticsEvent {
public:
    explicit NamedAnalyticsEvent(std::string name, std::optional<Engine::AnyMap> args = {})
        : _name(std::move(name)), _args(std::move(args)) {}
    const std::string& Name() const override { return _name; }
    const std::optional<Engine::AnyMap>& Args() const override { return _args; }

private:
    std::string _name;
    std::optional<Engine::AnyMap> _args;
};

class NamedAnalyticsProperty : public IAnalyticsProperty {
public:
    NamedAnalyticsProperty(std::string key, Engine::Any value) : _key(std::move(key)), _value(std::move(value)) {}
    const std::string& Key() const override { return _key; }
    const Engine::Any& Value() const override { return _value; }

private:
    std::string _key;
    Engine::Any _value;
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
