/*
 * Keeps the key-value store of its base class in step with one JSON document in the device
 * preferences. Waking reads the document through Inflate. Each store or delete asks WriteLater for
 * a delayed write, which WriteAsync does on a worker, while pause, loss of focus and quitting
 * write at once through Persist. Both ways of writing raise _writes, so that an older document
 * doesn't replace a newer one.
 */
#include "framework/buffered_storage_service_behaviour.h"

#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/worker.h"
#include "engine/scene/world.h"
#include "platform/device_preferences.h"

namespace Tavren::Services {

BEHAVIOUR(BufferedStorageService)

namespace {
// Call it only from within a catch block, since it describes the exception that is being handled.
void Report(std::string_view what) {
    const Engine::ErrorText error = Engine::Describe(std::current_exception());
    Engine::Log::Warning("[BufferedStorageService]: " + std::string(what) + " " + error.Message);
    Engine::Log::Write(Engine::LogType::Exception, "[" + error.Kind + "]: " + error.Message);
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

Engine::Task<> BufferedStorageService::StoreAsync(std::string key, Engine::Any value) {
    WriteLater();
    return EphemeralStorageService::StoreAsync(std::move(key), std::move(value));
}

Engine::Task<> BufferedStorageService::DeleteAsync(std::string key) {
    WriteLater();
    return EphemeralStorageService::DeleteAsync(std::move(key));
}

// Changes that come meanwhile are written with the first one.
void BufferedStorageService::WriteLater() {
    // The first change sets the timer and later ones don't put it off, so steady changes can't
    // delay the write for ever. The flag is cleared before the write starts, so a change during
    // the write sets a new timer.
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
    // The worker gets a copy of the map, so the store may change while it writes. If this is write
    // 5 and Persist raises the count to 6 meanwhile, 5 no longer matches and the older document is
    // dropped.
    const int write = ++_writes;
    try {
        std::string document = co_await Engine::Workers::Run(
            [values = _values] { return Engine::ToJson(values, Engine::JsonProfile::Document); });
        // What has been written meanwhile is later.
        if (!IsAlive() || write != _writes) co_return;
        Platform::Preferences& preferences = Platform::DevicePreferences();
        preferences.SetText(ContentKey, std::move(document));
        co_await preferences.SaveAsync();
    } catch (const std::exception&) {
        Report("Failed to persist storage.");
    }
}

bool BufferedStorageService::Persist() {
    // Outdates a background write that is still producing its document, which would otherwise put
    // older values over these.
    ++_writes;
    try {
        const std::string document = Engine::ToJson(_values, Engine::JsonProfile::Document);
        Platform::Preferences& preferences = Platform::DevicePreferences();
        preferences.SetText(ContentKey, document);
        preferences.Save();
        return true;
    } catch (const std::exception&) {
        Report("Failed to persist storage.");
        return false;
    }
}

// Empty when no good document was kept or when that one can't be read either, so Inflate can merge
// the result without a check.
BufferedStorageService::Values BufferedStorageService::LastGoodValues() {
    try {
        const std::string document = Platform::DevicePreferences().LastGoodText(ContentKey);
        if (!document.empty()) return Engine::FromJson<Values>(document, Engine::JsonProfile::Document);
    } catch (const std::exception&) {
        Report("The last good storage is of no use.");
    }
    return {};
}

void BufferedStorageService::Inflate() {
    Platform::Preferences& preferences = Platform::DevicePreferences();
    const std::string document = preferences.GetText(ContentKey);
    Values values;
    try {
        if (!document.empty()) {
            values = Engine::FromJson<Values>(document, Engine::JsonProfile::Document);
            // Reached only after the whole document was read, so a damaged or empty one never
            // becomes the copy that LastGoodValues falls back on.
            Engine::Start(preferences.KeepAsGoodAsync());
        }
    } catch (const std::exception&) {
        Report("Failed to inflate storage.");
        // A damaged document that is already kept stays; a later one doesn't replace it.
        if (!preferences.Has(DamagedKey)) preferences.SetText(DamagedKey, document);
        values.clear();
        for (const std::string& loss :
             Engine::SalvageJson(Engine::ValueTypeOf<Values>(), &values, document, Engine::JsonProfile::Document))
            Engine::Log::Warning("[BufferedStorageService]: Lost. " + loss);
        // What is gone altogether comes back as it was at an earlier start.
        values.merge(LastGoodValues());
    }
    // The merge adds only keys that the salvage didn't bring: salvaged a=2 with last good a=1 and
    // b=7 gives a=2 and b=7. Without a document the store starts empty.
    _values = std::move(values);
}

}
