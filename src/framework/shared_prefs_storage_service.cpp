#include "framework/shared_prefs_storage_service.h"

#include <utility>

#include "engine/core/json.h"
#include "engine/core/text.h"
#include "platform/preferences.h"

namespace Lumo {

using Engine::Any;

namespace {
std::string TypeName(Any::Kind kind) {
    return kind == Any::Kind::List ? "List" : kind == Any::Kind::Map ? "Map" : "Object";
}
}

Engine::Ready<> SharedPrefsStorageService::StoreAsync(std::string key, Any value) {
    switch (value.Holds()) {
        case Any::Kind::Nothing:
            _preferences.Delete(key);
            break;
        case Any::Kind::Flag:
            _preferences.SetInteger(key, value.AsFlag() ? 1 : 0);
            break;
        case Any::Kind::Integer:
            // Entries hold no longer ones.
            if (const std::int64_t number = value.AsInteger(); std::in_range<int>(number))
                _preferences.SetInteger(key, int(number));
            else
                _preferences.SetText(key, std::to_string(number));
            break;
        case Any::Kind::Real:
            if (!value.IsSinglePrecision()) throw Engine::NotSupportedException("can't persist type Double");
            _preferences.SetNumber(key, float(value.AsReal()));
            break;
        case Any::Kind::Text:
            _preferences.SetText(key, value.AsText());
            break;
        case Any::Kind::Record:
            _preferences.SetText(key, Engine::ToJson(value, Engine::JsonProfile::Document));
            break;
        default:
            throw Engine::NotSupportedException("can't persist type " + TypeName(value.Holds()));
    }
    co_return;
}

Engine::Ready<Any> SharedPrefsStorageService::FetchAsync(std::string key, Any defaultValue) {
    if (!_preferences.Has(key)) co_return defaultValue;
    switch (defaultValue.Holds()) {
        case Any::Kind::Flag:
            co_return _preferences.GetInteger(key) != 0;
        case Any::Kind::Integer:
            if (const auto number = Engine::ParseInteger(_preferences.GetText(key))) co_return *number;
            co_return _preferences.GetInteger(key);
        case Any::Kind::Real:
            co_return _preferences.GetNumber(key);
        case Any::Kind::Text:
            co_return _preferences.GetText(key);
        default:
            const std::string text = _preferences.GetText(key);
            co_return text.empty() ? Any() : Engine::FromJson<Any>(text, Engine::JsonProfile::Document);
    }
}

Engine::Ready<> SharedPrefsStorageService::DeleteAsync(std::string key) {
    _preferences.Delete(key);
    co_return;
}

}
