#pragma once

#include <exception>
#include <memory>
#include <string>
#include <vector>

#include "framework/environment_service.h"

namespace Lumo {

struct LogEvent {
    LogLevelType Level = LogLevelType::Info;
    std::string Message;
    std::exception_ptr Error;  // null when none is attached
    std::string Version;       // of the application
};

// Where the logger's lines go. Called from any thread.
struct ILogSink {
    virtual ~ILogSink() = default;
    virtual void Emit(const LogEvent& event) = 0;
};

struct ISinkProvider {
    virtual ~ISinkProvider() = default;
    virtual const std::vector<std::shared_ptr<ILogSink>>& Sinks() const = 0;
};

}
