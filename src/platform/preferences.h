#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "engine/core/any.h"

namespace Platform {

// The device's store of small entries by name. Changes stay in memory until Save. Main thread only.
class Preferences {
public:
    // Reads the file. One that can't be read is put aside under another name, and the store starts empty.
    explicit Preferences(std::filesystem::path file);

    bool Has(const std::string& key) const { return _entries.contains(key); }
    // The fallback serves when there is no entry or one of another kind.
    std::string GetText(const std::string& key, std::string fallback = {}) const;
    int GetInteger(const std::string& key, int fallback = 0) const;
    float GetNumber(const std::string& key, float fallback = 0.0f) const;
    void SetText(const std::string& key, std::string value);
    void SetInteger(const std::string& key, int value);
    void SetNumber(const std::string& key, float value);
    void Delete(const std::string& key);

    // All entries, or none of the changes when that fails; then it raises an I/O error.
    void Save();

private:
    std::filesystem::path _file;
    std::map<std::string, Engine::Any> _entries;
    bool _isBlocked = false;  // the damaged file is still in its place
};

// Counts the starts of the game: 1 in the first session.
int BeginSession(Preferences& preferences);
int SessionCount(const Preferences& preferences);

}
