#pragma once

#include "framework/logger_service.h"
#include "http/logger.h"
#include "http/mappers.h"
#include "http/webbo_service.h"

namespace Lumo {

class DefaultWebboLogger final : public Webbo::ILogger {
public:
    explicit DefaultWebboLogger(ILoggerService& logger) : _logger(logger) {}
    void Log(std::string_view message) override;

private:
    ILoggerService& _logger;
};

// The JSON of the game's own records; see Engine::JsonProfile::Service.
class DefaultUtf8JsonMapper final : public Webbo::IMapper {
public:
    std::string AsBody(const Webbo::ResultType& type, const void* value) const override;
    Engine::Any FromResult(const Engine::Any& result, const Webbo::ResultType& type) const override;
};

class DefaultWebboService final : public IWebboService {
public:
    static constexpr int Version = 1;
    static constexpr int InflateMultiplier = 16;

    explicit DefaultWebboService(ILoggerService& logger) : _logger(logger) {}
    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return -96; }

private:
    ILoggerService& _logger;
    std::optional<Engine::Completion<>> _running;
    bool _isInitialized = false;
};

}
