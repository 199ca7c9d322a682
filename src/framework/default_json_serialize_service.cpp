/*
 * Passes serialization on to the engine's JSON functions and picks the profile for each purpose:
 * Service for data, Log for text to look at, Plain for the native variant's output.
 */
#include "framework/default_json_serialize_service.h"

#include "engine/core/error.h"
#include "engine/core/json.h"

namespace Lumo {

using Engine::JsonProfile;

std::string DefaultJsonSerializeService::Write(const Engine::ValueType& type, const void* value) {
    return Engine::WriteJson(type, value, JsonProfile::Service);
}

// Turns a standard exception into a text in brackets, so a value that can't be written doesn't
// stop the caller. Don't read the result back as data.
std::string DefaultJsonSerializeService::WriteSafely(const Engine::ValueType& type, const void* value) {
    try {
        return Engine::WriteJson(type, value, JsonProfile::Log);
    } catch (const std::exception&) {
        const Engine::ErrorText error = Engine::Describe(std::current_exception());
        return "(can't be written: " + error.Message + ")";
    }
}

void DefaultJsonSerializeService::Read(const Engine::ValueType& type, void* value, std::string_view text) {
    Engine::ReadJson(type, value, text, JsonProfile::Service);
}

std::string NativeJsonSerializeService::Write(const Engine::ValueType& type, const void* value) {
    return Engine::WriteJson(type, value, JsonProfile::Plain);
}

}
