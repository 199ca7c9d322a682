#include "framework/buffered_storage_service_behaviour.h"

#include "engine/core/json.h"
#include "engine/core/log.h"
#include "platform/device_preferences.h"

namespace Tavren::Services {

BEHAVIOUR(BufferedStorageService)

namespace {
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

bool BufferedStorageService::Persist() {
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

void BufferedStorageService::Inflate() {
    Platform::Preferences& preferences = Platform::DevicePreferences();
    const std::string document = preferences.GetText(ContentKey);
    Values values;
    try {
        if (!document.empty()) values = Engine::FromJson<Values>(document, Engine::JsonProfile::Document);
    } catch (const std::exception&) {
        Report("Failed to inflate storage.");
        preferences.SetText(DamagedKey, document);
        values.clear();
        for (const std::string& loss :
             Engine::SalvageJson(Engine::ValueTypeOf<Values>(), &values, document, Engine::JsonProfile::Document))
            Engine::Log::Warning("[BufferedStorageService]: Lost. " + loss);
    }
    _values = std::move(values);
}

}
