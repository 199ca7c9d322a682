#pragma once

#include "framework/bootstrap_service.h"
#include "framework/logger_service.h"
#include "framework/sink_provider.h"

namespace Lumo {

// Hands lines from the environment's level on to the sinks. May be called from any thread.
class StructuredLoggerService final : public ILoggerService, public IBootstrapService {
public:
    // Raises an argument error for an environment with an unknown level.
    StructuredLoggerService(IEnvironmentService& environment, ISinkProvider& sinkProvider);

    void Verbose(std::string_view message) override { Write(LogLevelType::Verbose, message); }
    void Debug(std::string_view message) override { Write(LogLevelType::Debug, message); }
    void Info(std::string_view message) override { Write(LogLevelType::Info, message); }
    void Warning(std::string_view message) override { Write(LogLevelType::Warning, message); }
    void Error(std::string_view message) override { Write(LogLevelType::Error, message); }
    void Error(const std::exception_ptr& error) override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return -98; }

private:
    void Write(LogLevelType level, std::string_view message, std::exception_ptr error = nullptr) const;

    IEnvironmentService& _currentEnvironment;
    std::vector<std::shared_ptr<ILogSink>> _sinks;
    LogLevelType _lowest;
    std::string _version;
    bool _isInitialized = false;
};

// Writes to the game's console.
class HostDefaultSink final : public ILogSink {
public:
    void Emit(const LogEvent& event) override;
};

}

namespace Tavren::Services {

class TavrenSinkProvider final : public Lumo::ISinkProvider {
public:
    const std::vector<std::shared_ptr<Lumo::ILogSink>>& Sinks() const override;
};

}
