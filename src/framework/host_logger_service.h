/*
 * Passes log lines on to the engine's log and filters none. Verbose, Debug and Info all come out
 * as Info, so the output no longer tells them apart.
 */
#pragma once

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "framework/logger_service.h"

namespace Lumo {

// Straight to the console, whatever the level.
class HostLoggerService final : public ILoggerService {
public:
    void Verbose(std::string_view message) override { Engine::Log::Info(message); }
    void Debug(std::string_view message) override { Engine::Log::Info(message); }
    void Info(std::string_view message) override { Engine::Log::Info(message); }
    void Warning(std::string_view message) override { Engine::Log::Warning(message); }
    void Error(std::string_view message) override { Engine::Log::Error(message); }
    void Error(const std::exception_ptr& error) override {
        // Gives lines such as "[IoError]: disk full", with the kind in the brackets where other
        // lines have their area.
        const Engine::ErrorText text = Engine::Describe(error);
        Engine::Log::Error("[" + text.Kind + "]: " + text.Message);
    }
};

}
