/*
 * Makes descriptions of the environment the game runs in and turns them into text. The three
 * presets go through the builder once each and are then handed out by reference. The builder's
 * setters write into an environment of its own and return the builder, so that calls can be
 * chained.
 */
#include "framework/environment.h"

#include "engine/core/format.h"
#include "platform/build_settings.h"

namespace Lumo {

Environment::Builder::Builder(const IEnvironmentService& source) {
    // Reads through the interface, so the source needn't be an Environment. Setters called
    // afterwards replace single values of the copy.
    Type(source.Type()).LogLevel(source.LogLevel()).Debug(source.Debug()).Version(source.Version());
}
Environment::Builder& Environment::Builder::Type(EnvironmentType type) {
    _environment._type = type;
    return *this;
}
Environment::Builder& Environment::Builder::LogLevel(LogLevelType level) {
    _environment._logLevel = level;
    return *this;
}
Environment::Builder& Environment::Builder::Debug(bool isDebug) {
    _environment._isDebug = isDebug;
    return *this;
}
Environment::Builder& Environment::Builder::Version(std::string version) {
    _environment._version = std::move(version);
    return *this;
}

namespace {
Environment Preset(EnvironmentType type, LogLevelType level, bool isDebug) {
    // Without the call to Version a preset would report the member's default, "0.0.0".
    return Environment::Builder()
        .Type(type)
        .LogLevel(level)
        .Debug(isDebug)
        .Version(std::string(Platform::GameVersion()))
        .Build();
}
}

const Environment& Environment::Develop() {
    // Built on the first call, even if several threads make it at once, and kept until the program
    // ends, so the reference may be held.
    static const Environment preset = Preset(EnvironmentType::Develop, LogLevelType::Debug, true);
    return preset;
}
const Environment& Environment::Stage() {
    static const Environment preset = Preset(EnvironmentType::Stage, LogLevelType::Warning, false);
    return preset;
}
const Environment& Environment::Master() {
    static const Environment preset = Preset(EnvironmentType::Master, LogLevelType::Warning, false);
    return preset;
}

std::string ToText(const IEnvironmentService& environment) {
    return Engine::Format("Type: {0}, Debug: {1}, Version: {2} Level: {3}", environment.Type(), environment.Debug(),
                          environment.Version(), environment.LogLevel());
}

}
