#pragma once

#include <functional>
#include <string>
#include <string_view>

// The console of the game. May be called from any thread; listeners run on the thread that writes.
namespace Engine {

enum class LogType { Verbose, Debug, Info, Warning, Error, Exception };

struct LogMessage {
    LogType Type = LogType::Info;
    std::string Text;
};

class Log {
public:
    static void Write(LogType type, std::string_view text);
    static void Verbose(std::string_view text) { Write(LogType::Verbose, text); }
    static void Debug(std::string_view text) { Write(LogType::Debug, text); }
    static void Info(std::string_view text) { Write(LogType::Info, text); }
    static void Warning(std::string_view text) { Write(LogType::Warning, text); }
    static void Error(std::string_view text) { Write(LogType::Error, text); }

    // Hears every message that is written from now on, but none that is written while it listens. The returned
    // function ends it.
    static std::function<void()> Listen(std::function<void(const LogMessage&)> listener);
};

}
