#pragma once

#include <exception>
#include <string_view>

namespace Lumo {

// Each line begins with its area in square brackets: "[Boxes]: Acquire static box …".
struct ILoggerService {
    virtual ~ILoggerService() = default;
    virtual void Verbose(std::string_view message) = 0;
    virtual void Debug(std::string_view message) = 0;
    virtual void Info(std::string_view message) = 0;
    virtual void Warning(std::string_view message) = 0;
    virtual void Error(std::string_view message) = 0;
    // What a catch block passes on: Error(std::current_exception()). The line names its kind and its message.
    virtual void Error(const std::exception_ptr& error) = 0;
};

}
