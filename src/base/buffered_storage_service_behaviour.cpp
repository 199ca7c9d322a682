#include "base/buffered_storage_service_behaviour.h"

#include "base/local_user_service.h"
#include "base/scene_loaders.h"
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/worker.h"
#include "engine/scene/world.h"
#include "model/properties.h"
#include "platform/device_preferences.h"
#include "platform/system_dialog.h"

namespace Tavren::Services {

BEHAVIOUR(BufferedStorageService)

namespace {

using Values = std::map<std::string, Engine::Any>;

std::string ToText(const Values& values) {
    return Engine::ToJson(values, Engine::JsonProfile::Document);
}

void Report(std::string_view what) {
    const Engine::ErrorText error = Engine::Describe(std::current_exception());
    Engine::Log::Warning("[BufferedStorageService]: " + std::string(what) + " " + error.Message);
    Engine::Log::Write(Engine::LogType::Exception, "[" + error.Kind + "]: " + error.Message);
}

// Raises an invalid cast for an entry that is something else.
bool HasPlayer(const Values& values) {
    const auto entry = values.find(Lumo::LocalUserService::LocalUserKey);
    const auto user = entry == values.end() ? nullptr : entry->second.AsRecord<Lumo::LocalUser>();
    return user && user->Properties<Models::Properties>();
}

// Nothing when a part of it can't be read.
std::optional<Values> ReadWhole(const std::string& document) {
    try {
        Values values;
        if (!document.empty()) values = Engine::FromJson<Values>(document, Engine::JsonProfile::Document);
        HasPlayer(values);
        return values;
    } catch (const std::exception&) {
        Report("Failed to inflate storage.");
        return std::nullopt;
    }
}

Values Salvage(const std::string& document) {
    Values values;
    if (document.empty()) return values;
    for (const std::string& loss :
         Engine::SalvageJson(Engine::ValueTypeOf<Values>(), &values, document, Engine::JsonProfile::Document))
        Engine::Log::Warning("[BufferedStorageService]: Lost. " + loss);
    try {
        HasPlayer(values);
    } catch (const Engine::InvalidCastException&) {
        values.erase(Lumo::LocalUserService::LocalUserKey);
    }
    return values;
}

// What is left of the later one, or where that is damaged, of the one that has more; and from the other what is gone
// there altogether.
Values Salvage(const std::string& document, bool isSound, const std::string& earlier) {
    Values values = Salvage(document);
    Values others = Salvage(earlier);
    const bool isLaterOne = isSound && HasPlayer(values);
    if (!isLaterOne && ToText(others).size() > ToText(values).size()) std::swap(values, others);
    values.merge(others);
    return values;
}

}

void BufferedStorageService::OnWake() {
    if (Claim(*this)) Inflate();
}

void BufferedStorageService::OnPause(bool isPaused) {
    if (isPaused) Persist();
}

// A phone pauses then; a desktop lets the game go on behind other windows, perhaps until somebody pulls the plug.
void BufferedStorageService::OnFocus(bool hasFocus) {
    if (!hasFocus) Persist();
}

Engine::Ready<> BufferedStorageService::StoreAsync(std::string key, Engine::Any value) {
    WriteLater();
    return EphemeralStorageService::StoreAsync(std::move(key), std::move(value));
}

Engine::Ready<> BufferedStorageService::DeleteAsync(std::string key) {
    WriteLater();
    return EphemeralStorageService::DeleteAsync(std::move(key));
}

// Changes that come meanwhile are written with the first one.
void BufferedStorageService::WriteLater() {
    if (std::exchange(_isWriteDue, true)) return;
    Engine::After(
        WriteDelay,
        [this] {
            _isWriteDue = false;
            Engine::Start(WriteAsync());
        },
        Engine::TimerClock::Unscaled)
        .Until(Life());
}

// Costs the main thread next to nothing: records never change, so a worker can write them.
Engine::Task<> BufferedStorageService::WriteAsync() {
    const int write = ++_writes;
    try {
        std::string document = co_await Engine::Workers::Run([values = _values] { return ToText(values); });
        // What has been written meanwhile is later.
        if (!IsAlive() || write != _writes) co_return;
        Platform::Preferences& preferences = Platform::DevicePreferences();
        preferences.SetText(ContentKey, std::move(document));
        co_await preferences.SaveAsync();
    } catch (const std::exception&) {
        Report("Failed to persist storage.");
        if (std::exchange(_hasToldOfDisk, true)) co_return;
        // The player is told what the system says, not which file it is about.
        std::string reason = Engine::Describe(std::current_exception()).Message;
        if (const std::size_t file = reason.rfind(": "); file != std::string::npos) reason = reason.substr(file + 2);
        Engine::Start(TellAsync("Nothing is saved",
                                "What you win now will be gone when you leave. Your disk says: " + reason + "."));
    }
}

// In the hub: nothing else hears the player meanwhile.
Engine::Task<> BufferedStorageService::TellAsync(std::string title, std::string message) {
    const auto isInHub = [] {
        const Engine::Scene* scene = Engine::Scenes::Active();
        return scene && scene->Name() == MainSceneReference().Name();
    };
    while (IsAlive() && !isInHub())
        co_await Engine::Delay(1.0);
    if (IsAlive()) Platform::SystemDialog::Open({.Title = title, .Message = message});
}

bool BufferedStorageService::Persist() {
    ++_writes;
    try {
        Platform::Preferences& preferences = Platform::DevicePreferences();
        preferences.SetText(ContentKey, ToText(_values));
        preferences.Save();
        return true;
    } catch (const std::exception&) {
        Report("Failed to persist storage.");
        return false;
    }
}

// The file; or all that the last good one has, so that player and purchases are of the same moment; or what is left.
void BufferedStorageService::Inflate() {
    Platform::Preferences& preferences = Platform::DevicePreferences();
    const std::string document = preferences.GetText(ContentKey);
    if (std::optional<Values> whole = preferences.IsSound() ? ReadWhole(document) : std::nullopt) {
        _values = std::move(*whole);
        if (HasPlayer(_values)) Engine::Start(preferences.KeepAsGoodAsync());
        return;
    }
    const bool isKept = !preferences.IsSound() || preferences.Has(DamagedKey);
    Platform::Preferences::Contents good = preferences.LastGood();
    const std::string earlier = good.Text(ContentKey);
    std::optional<Values> whole = good.IsSound ? ReadWhole(earlier) : std::nullopt;
    if (whole && HasPlayer(*whole)) {
        _values = std::move(*whole);
        preferences.Replace(std::move(good.All));
        Engine::Log::Warning("[BufferedStorageService]: The game goes on as it was at an earlier start.");
        Engine::Start(
            TellAsync("Your saved game was damaged", "You go on as you were when you last started the game."));
    } else {
        _values = Salvage(document, preferences.IsSound(), earlier);
        preferences.SetText(ContentKey, ToText(_values));
    }
    if (!isKept) preferences.SetText(DamagedKey, document);
}

}
