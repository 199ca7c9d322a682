#include "platform/preferences.h"

#include "engine/core/clock.h"
#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/core/log.h"

using namespace Engine;

namespace Platform {

namespace {
const std::string sessionKey = "platform.sessions";
}

Preferences::Preferences(std::filesystem::path file) : _file(std::move(file)) {
    std::error_code error;
    if (!std::filesystem::exists(_file, error) && !error) return;
    try {
        _entries = FromJson<std::map<std::string, Any>>(ReadFile(_file));
    } catch (const std::exception& reason) {
        _entries.clear();
        const std::filesystem::path aside =
            _file.string() + ".damaged-" + std::to_string(Clock::UtcNow().UnixMilliseconds());
        std::filesystem::rename(_file, aside, error);
        _isBlocked = bool(error);
        Log::Error(
            "[Preferences]: " + _file.string() + " can't be read (" + reason.what() + "). " +
            (_isBlocked ? "It can't be put aside either: nothing will be saved." : "It is kept as " + aside.string()));
    }
}

std::string Preferences::GetText(const std::string& key, std::string fallback) const {
    const auto entry = _entries.find(key);
    return entry != _entries.end() && entry->second.Holds() == Any::Kind::Text ? entry->second.AsText() : fallback;
}

int Preferences::GetInteger(const std::string& key, int fallback) const {
    const auto entry = _entries.find(key);
    return entry != _entries.end() && entry->second.Holds() == Any::Kind::Integer ? entry->second.AsInt() : fallback;
}

float Preferences::GetNumber(const std::string& key, float fallback) const {
    const auto entry = _entries.find(key);
    return entry != _entries.end() && entry->second.Holds() == Any::Kind::Real ? float(entry->second.AsReal())
                                                                               : fallback;
}

void Preferences::SetText(const std::string& key, std::string value) {
    _entries[key] = Any(std::move(value));
}
void Preferences::SetInteger(const std::string& key, int value) {
    _entries[key] = Any(value);
}
void Preferences::SetNumber(const std::string& key, float value) {
    _entries[key] = Any(value);
}
void Preferences::Delete(const std::string& key) {
    _entries.erase(key);
}

void Preferences::Save() {
    if (_isBlocked) throw IoException(_file.string() + " is damaged and in the way.");
    ReplaceFile(_file, ToJson(_entries));
}

int BeginSession(Preferences& preferences) {
    const int count = SessionCount(preferences) + 1;
    preferences.SetInteger(sessionKey, count);
    try {
        preferences.Save();
    } catch (const Error& error) {
        Log::Error("[Preferences]: The session can't be counted. " + error.Message());
    }
    return count;
}

int SessionCount(const Preferences& preferences) {
    return preferences.GetInteger(sessionKey);
}

}
