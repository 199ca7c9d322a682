/*
 * Holds the facts about an environment in a class without setters. Values other than the defaults
 * come from the nested Builder, which may write the private fields.
 */
#pragma once

#include "framework/environment_service.h"

namespace Lumo {

class Environment final : public IEnvironmentService {
public:
    // Only declared here: it holds an Environment by value, and so can be defined only after this
    // class is complete.
    class Builder;

    static const Environment& Develop();
    static const Environment& Stage();
    static const Environment& Master();  // what players get

    EnvironmentType Type() const override { return _type; }
    LogLevelType LogLevel() const override { return _logLevel; }
    bool Debug() const override { return _isDebug; }
    std::string Version() const override { return _version; }

private:
    // A Builder that is told nothing builds exactly these values.
    EnvironmentType _type = EnvironmentType::Develop;
    LogLevelType _logLevel = LogLevelType::Debug;
    bool _isDebug = true;
    std::string _version = "0.0.0";
};

class Environment::Builder {
public:
    Builder() = default;
    explicit Builder(const IEnvironmentService& source);
    Builder& Type(EnvironmentType type);
    Builder& LogLevel(LogLevelType level);
    Builder& Debug(bool isDebug);
    Builder& Version(std::string version);
    // Gives a copy, so later setter calls on the builder don't reach what was already built.
    Environment Build() const { return _environment; }

private:
    Environment _environment;
};

std::string ToText(const IEnvironmentService& environment);

}
