/*
 * Keeps senders of messages apart from their destination: they call Log on an ILogger, and
 * HostDefaultLogger carries a prefix fixed at construction.
 */
#pragma once

#include <string>
#include <string_view>

namespace Webbo {

class ILogger {
public:
    virtual ~ILogger() = default;
    virtual void Log(std::string_view message) = 0;
};

// Writes to the engine's log.
class HostDefaultLogger final : public ILogger {
public:
    explicit HostDefaultLogger(std::string prefix = "[Webbo]") : _prefix(std::move(prefix)) {}
    void Log(std::string_view message) override;

private:
    const std::string _prefix;
};

}
