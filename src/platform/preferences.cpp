#include "platform/preferences.h"

#include <algorithm>
#include <mutex>

#include "engine/core/clock.h"
#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"

using namespace Engine;

namespace Platform {

namespace {

const std::string sessionKey = "platform.sessions";

// Behind the quotation mark that ends the text which begins at the first one, or the end of all.
std::size_t EndOfText(std::string_view json, std::size_t at) {
    for (++at; at < json.size() && json[at] != '"'; ++at)
        if (json[at] == '\\') ++at;
    return std::min(at + 1, json.size());
}

// What is readable of a written text that may be damaged or break off.
std::string Decode(std::string_view written) {
    written.remove_prefix(1);
    if (written.ends_with('"')) written.remove_suffix(1);
    std::string text = EncodeUtf8(DecodeUtf8(written));
    std::ranges::replace_if(text, [](char letter) { return std::uint8_t(letter) < 0x20; }, ' ');
    // An escape that is cut in two has at most five letters.
    for (int i = 0; i < 6; ++i, text.resize(text.size() - std::min<std::size_t>(text.size(), 1))) {
        try {
            return FromJson<std::string>('"' + text + '"');
        } catch (const FormatException&) {
            // One letter less, then.
        }
    }
    return {};
}

// Finds each entry for itself, whatever stands between them.
Preferences::Entries Salvage(std::string_view json) {
    Preferences::Entries entries;
    for (std::size_t at = json.find('"'); at < json.size(); at = json.find('"', at)) {
        const std::size_t begin = at;
        at = EndOfText(json, at);
        if (at >= json.size() || json[at] != ':') continue;
        const std::string key = Decode(json.substr(begin, at - begin));
        const std::size_t value = ++at;
        if (value < json.size() && json[value] == '"') {
            at = EndOfText(json, value);
            entries[key] = Decode(json.substr(value, at - value));
            continue;
        }
        // A number that breaks off may have been another one.
        at = json.find_first_of(",}", value);
        if (at == std::string_view::npos) break;
        const std::string_view number = json.substr(value, at - value);
        if (const auto whole = ParseInteger(number))
            entries[key] = *whole;
        else if (const auto real = ParseNumber(number))
            entries[key] = *real;
    }
    return entries;
}

// The checksum has the first line, where a file that is cut off still has it.
std::string WithChecksum(const std::string& json) {
    return Sha256(json) + '\n' + json;
}

Preferences::Contents Read(const std::filesystem::path& file) {
    std::string text;
    try {
        text = ReadFile(file);
        // Older versions wrote no checksum.
        if (text.starts_with('{')) return {FromJson<Preferences::Entries>(text)};
        std::string json = text.substr(text.find('\n') + 1);
        const bool isSound = text == WithChecksum(json);
        text = std::move(json);
        if (isSound) return {FromJson<Preferences::Entries>(text)};
    } catch (const std::exception& error) {
        Log::Warning("[Preferences]: " + file.string() + " can't be read whole. " + error.what());
    }
    return {Salvage(text), false};
}

}

// Outlives the preferences for as long as it writes.
struct Preferences::Writer {
    std::filesystem::path File;
    std::mutex Guard;
    std::uint64_t Asked = 0;  // main thread only
    std::uint64_t Written = 0;

    void Write(const Entries& entries, std::uint64_t number) {
        const std::string text = WithChecksum(ToJson(entries));
        const std::lock_guard lock(Guard);
        if (number < Written) return;  // later entries are there already
        ReplaceFile(File, text);
        Written = number;
    }
};

Preferences::Preferences(std::filesystem::path file) : _file(std::move(file)), _writer(std::make_shared<Writer>()) {
    _writer->File = _file;
    std::error_code error;
    const bool isGone = !std::filesystem::exists(_file, error) && !error;
    if (isGone && !std::filesystem::exists(GoodFile(), error)) return;
    _now = isGone ? LastGood() : Read(_file);
    if (isGone) {
        // Nothing here ever takes the file away, so what goes on is as old as after damage.
        _now.IsSound = false;
        Log::Error("[Preferences]: " + _file.string() + " is gone. The last good file goes on.");
    } else if (!_now.IsSound) {
        _now.All.merge(LastGood().All);
        // It stays in its place until something whole replaces it.
        const std::filesystem::path aside =
            _file.string() + ".damaged-" + std::to_string(Clock::UtcNow().UnixMilliseconds());
        std::filesystem::copy_file(_file, aside, error);
        if (error) _obstacle = "can't keep the damaged " + _file.string() + ": " + error.message();
        Log::Error("[Preferences]: " + _file.string() + " is damaged. " +
                   (error ? "Nothing will be saved, since the game " + _obstacle : "It is kept as " + aside.string()));
    }
}

Preferences::~Preferences() {
    // Whoever opens the file next mustn't find it changing.
    const std::lock_guard lock(_writer->Guard);
    _writer->Written = UINT64_MAX;
}

std::string Preferences::Contents::Text(const std::string& key, std::string fallback) const {
    const auto entry = All.find(key);
    return entry != All.end() && entry->second.Holds() == Any::Kind::Text ? entry->second.AsText() : fallback;
}

int Preferences::GetInteger(const std::string& key, int fallback) const {
    const auto entry = _now.All.find(key);
    return entry != _now.All.end() && entry->second.Holds() == Any::Kind::Integer ? entry->second.AsInt() : fallback;
}

float Preferences::GetNumber(const std::string& key, float fallback) const {
    const auto entry = _now.All.find(key);
    return entry != _now.All.end() && entry->second.Holds() == Any::Kind::Real ? float(entry->second.AsReal())
                                                                               : fallback;
}

void Preferences::SetText(const std::string& key, std::string value) {
    _now.All[key] = Any(std::move(value));
}
void Preferences::SetInteger(const std::string& key, int value) {
    _now.All[key] = Any(value);
}
void Preferences::SetNumber(const std::string& key, float value) {
    _now.All[key] = Any(value);
}
void Preferences::Delete(const std::string& key) {
    _now.All.erase(key);
}

void Preferences::Save() {
    if (!_obstacle.empty()) throw IoException(_obstacle);
    _writer->Write(_now.All, ++_writer->Asked);
    _now.IsSound = true;
}

Task<> Preferences::SaveAsync() {
    if (!_obstacle.empty()) throw IoException(_obstacle);
    return Workers::Run(
        [writer = _writer, entries = _now.All, number = ++_writer->Asked] { writer->Write(entries, number); });
}

Task<> Preferences::KeepAsGoodAsync() const {
    try {
        co_await Workers::Run(
            [file = GoodFile(), entries = _now.All] { ReplaceFile(file, WithChecksum(ToJson(entries))); });
    } catch (const Error& error) {
        Log::Warning("[Preferences]: There is no new good file. " + error.Message());
    }
}

Preferences::Contents Preferences::LastGood() const {
    std::error_code error;
    return std::filesystem::exists(GoodFile(), error) ? Read(GoodFile()) : Contents{{}, false};
}

int BeginSession(Preferences& preferences) {
    const int count = SessionCount(preferences) + 1;
    preferences.SetInteger(sessionKey, count);
    preferences.Save();
    return count;
}

int SessionCount(const Preferences& preferences) {
    return preferences.GetInteger(sessionKey);
}

}
