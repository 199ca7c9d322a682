/*
 * Sends messages to stderr and then to the registered listeners. Write copies the list under the
 * lock but calls the listeners without it, so that one of them may log, listen or unsubscribe
 * without a deadlock.
 */
#include "engine/core/log.h"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <mutex>

namespace Engine {

namespace {

struct Listener {
    int Id;
    std::function<void(const LogMessage&)> Hear;
};

// Guards listeners and nextId.
std::mutex guard;
std::vector<std::shared_ptr<const Listener>> listeners;
int nextId = 0;
// Per thread, so a listener that logs doesn't call itself forever, while other threads are still
// heard.
thread_local bool publishing = false;

spdlog::logger& Terminal() {
    static const auto logger = [] {
        auto made = std::make_shared<spdlog::logger>("game", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        made->set_pattern("%H:%M:%S.%e %^%L%$ %v");
        // Verbose and Debug messages stop here, but listeners get them all the same.
        made->set_level(spdlog::level::info);
        made->flush_on(spdlog::level::warn);
        return made;
    }();
    return *logger;
}

spdlog::level::level_enum LevelOf(LogType type) {
    switch (type) {
        case LogType::Verbose:
            return spdlog::level::trace;
        case LogType::Debug:
            return spdlog::level::debug;
        case LogType::Info:
            return spdlog::level::info;
        case LogType::Warning:
            return spdlog::level::warn;
        default:
            return spdlog::level::err;
    }
}

}

void Log::Write(LogType type, std::string_view text) {
    Terminal().log(LevelOf(type), spdlog::string_view_t(text.data(), text.size()));
    if (publishing) return;
    // Shared ownership keeps a listener alive through this round, even if it is removed meanwhile;
    // it may then be called once more.
    std::vector<std::shared_ptr<const Listener>> present;
    {
        const std::lock_guard lock(guard);
        present = listeners;
    }
    if (present.empty()) return;
    publishing = true;
    const LogMessage message{type, std::string(text)};
    for (const auto& listener : present) {
        // Caught one by one, so that the remaining listeners still hear the message.
        try {
            listener->Hear(message);
        } catch (const std::exception& error) {
            Terminal().error("A log listener failed: {}", error.what());
        }
    }
    publishing = false;
}

std::function<void()> Log::Listen(std::function<void(const LogMessage&)> listener) {
    const std::lock_guard lock(guard);
    const int id = nextId++;
    listeners.push_back(std::make_shared<const Listener>(id, std::move(listener)));
    return [id] {
        const std::lock_guard again(guard);
        std::erase_if(listeners, [id](const auto& one) { return one->Id == id; });
    };
}

}
