/*
 * Makes a line of JSON from an event before taking the lock, then puts an overgrown file aside and
 * appends the line under it.
 */
#include "platform/event_file.h"

#include <fstream>

#include "engine/core/clock.h"
#include "engine/core/json.h"

using namespace Engine;

namespace Platform {

EventFile::EventFile(std::filesystem::path file, std::uintmax_t maxSize) : _file(std::move(file)), _maxSize(maxSize) {}

void EventFile::Write(const std::string& kind, AnyMap members) {
    AnyMap line = {{"time", Any(ToText(Clock::Now()))}, {"kind", Any(kind)}};
    std::ranges::move(members, std::back_inserter(line));
    const std::string text = ToJson(Any(std::move(line)), JsonProfile::Log) + "\n";

    const std::lock_guard lock(_guard);
    std::error_code error;
    std::filesystem::create_directories(_file.parent_path(), error);
    // For a missing file file_size returns the highest number and sets error, so the second
    // condition is what keeps the rename from being tried.
    if (std::filesystem::file_size(_file, error) > _maxSize && !error)
        std::filesystem::rename(_file, _file.string() + ".old", error);
    std::ofstream(_file, std::ios::app | std::ios::binary) << text;
}

}
