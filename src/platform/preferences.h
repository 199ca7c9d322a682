#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>

#include "engine/core/any.h"
#include "engine/core/task.h"

namespace Platform {

// The device's store of small entries by name. Changes stay in memory until Save. Main thread only.
class Preferences {
public:
    using Entries = std::map<std::string, Engine::Any>;

    struct Contents {
        Entries All;
        bool IsSound = true;  // else the file was damaged or gone: they may look whole and be others than were saved

        std::string Text(const std::string& key, std::string fallback = {}) const;
    };

    // Reads the file. A damaged one is kept under another name, and whatever is readable in it goes on: a text that
    // breaks off is kept as far as it goes, and entries that aren't found come from the last good file. So does
    // everything when the file itself is gone.
    explicit Preferences(std::filesystem::path file);
    ~Preferences();

    bool Has(const std::string& key) const { return _now.All.contains(key); }
    // The fallback serves when there is no entry or one of another kind.
    std::string GetText(const std::string& key, std::string fallback = {}) const {
        return _now.Text(key, std::move(fallback));
    }
    int GetInteger(const std::string& key, int fallback = 0) const;
    float GetNumber(const std::string& key, float fallback = 0.0f) const;
    void SetText(const std::string& key, std::string value);
    void SetInteger(const std::string& key, int value);
    void SetNumber(const std::string& key, float value);
    void Delete(const std::string& key);

    // All entries, or none of the changes when that fails; then it raises an I/O error.
    void Save();
    // The same without keeping the main thread waiting. What is saved later wins.
    Engine::Task<> SaveAsync();

    // Whether the file is.
    bool IsSound() const { return _now.IsSound; }
    // Keeps a copy of all entries as the last good file. For whoever has found theirs whole in a sound one.
    Engine::Task<> KeepAsGoodAsync() const;
    Contents LastGood() const;
    // Goes on with these alone.
    void Replace(Entries entries) { _now.All = std::move(entries); }

private:
    struct Writer;

    std::filesystem::path GoodFile() const { return _file.string() + ".good"; }

    std::filesystem::path _file;
    Contents _now;
    std::shared_ptr<Writer> _writer;
    std::string _obstacle;  // why the damaged file has to stay, and nothing can be saved
};

// Counts the starts of the game: 1 in the first session. Raises an I/O error where nothing can be saved.
int BeginSession(Preferences& preferences);
int SessionCount(const Preferences& preferences);

}
