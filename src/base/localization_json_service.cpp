/*
 * Fetches JSON string tables from the assets, combines the default one with that of the chosen
 * locale and answers lookups from the result. InitializeAsync must finish first; it also hands the
 * lookup to the engine's texts.
 */
#include "base/localization_json_service.h"

#include "engine/core/json.h"
#include "engine/ui/text.h"
#include "framework/local_settings_service.h"
#include "framework/logger_service.h"
#include "http/request_types.h"

namespace Lumo {

LocalizationJsonService::LocalizationJsonService(ISettingsService& settingsService, ILoggerService& loggerService)
    : _settingsService(settingsService), _loggerService(loggerService) {}

LocalizationJsonService::~LocalizationJsonService() {
    // The dictionary captures this, so it must not outlive the service. It was set only if
    // initialization got to its end.
    if (_isInitialized) Engine::Text::SetDictionary({});
}

std::string LocalizationJsonService::GetString(std::string_view key,
                                               std::optional<std::string_view> fallbackValue) const {
    // Before initialization the key itself comes back, even when a fallback was given.
    if (!_isInitialized || key.empty()) return std::string(key);
    const auto found = _table.find(key);
    return found != _table.end() ? found->second : std::string(fallbackValue.value_or(key));
}

Engine::Task<> LocalizationJsonService::InitializeAsync() {
    _table = co_await LoadStringsAsync(LocaleTypeExtensions::AsString(_settingsService.Locale()));
    _isInitialized = true;
    // Installed last, when the table is filled and GetString no longer answers with bare keys.
    Engine::Text::SetDictionary([this](std::string_view key) { return GetString(key, std::nullopt); });
}

Engine::Task<LocalizationJsonService::Table> LocalizationJsonService::FetchAsync(std::string locale) {
    const std::string text =
        co_await Webbo::Text("assets://strings/strings-" + locale + ".json").Get().As<std::string>();
    Table table;
    for (auto& [key, value] : Engine::FromJson<std::map<std::string, std::string>>(text, Engine::JsonProfile::Strings))
        table.emplace(key, std::move(value));
    co_return table;
}

Engine::Task<LocalizationJsonService::Table> LocalizationJsonService::LoadStringsAsync(std::string locale) {
    // Outside the try: without the default table, initialization fails.
    Table table = co_await FetchAsync("default");
    if (locale.empty() || locale == "default" || locale == "en") co_return table;
    try {
        Table translated = co_await FetchAsync(locale);
        // merge moves over only the keys that translated lacks. Default {a: 1, b: 2} with
        // translated {a: 3} gives {a: 3, b: 2}.
        translated.merge(table);
        co_return translated;
    } catch (const std::exception&) {
        _loggerService.Info("can't resolve locale " + locale + " fallback to default");
    }
    co_return table;
}

}
