#include "framework/structured_logger_service.h"

#include "engine/core/format.h"
#include "engine/core/log.h"

namespace Lumo {

StructuredLoggerService::StructuredLoggerService(IEnvironmentService& environment, ISinkProvider& sinkProvider)
    : _currentEnvironment(environment),
      _sinks(sinkProvider.Sinks()),
      _lowest(environment.LogLevel()),
      _version(environment.Version()) {
    if (_lowest < LogLevelType::Verbose || _lowest > LogLevelType::Error)
        throw Engine::ArgumentOutOfRangeException("type");
}

void StructuredLoggerService::Error(const std::exception_ptr& error) {
    if (!error) return Write(LogLevelType::Error, "");
    const Engine::ErrorText text = Engine::Describe(error);
    Write(LogLevelType::Error, "[" + text.Kind + "]: " + text.Message, error);
}

Engine::Task<> StructuredLoggerService::InitializeAsync() {
    Info(Engine::Format("[Logger]: Initialized. Environment({0}) -> Debug({1})", _currentEnvironment.Type(),
                        _currentEnvironment.Debug()));
    _isInitialized = true;
    return {};
}

void StructuredLoggerService::Write(LogLevelType level, std::string_view message, std::exception_ptr error) const {
    if (level < _lowest) return;
    const LogEvent event{level, std::string(message), std::move(error), _version};
    for (const auto& sink : _sinks)
        sink->Emit(event);
}

void HostDefaultSink::Emit(const LogEvent& event) {
    using Engine::LogType;
    static constexpr LogType types[] = {LogType::Verbose, LogType::Debug, LogType::Info, LogType::Warning,
                                        LogType::Error};
    Engine::Log::Write(event.Error ? LogType::Exception : types[int(event.Level)], event.Message);
}

}

namespace Tavren::Services {

const std::vector<std::shared_ptr<Lumo::ILogSink>>& TavrenSinkProvider::Sinks() const {
    static const std::vector<std::shared_ptr<Lumo::ILogSink>> sinks{std::make_shared<Lumo::HostDefaultSink>()};
    return sinks;
}

}
