/*
 * Declares a lookup of texts in a table that is filled once, by InitializeAsync, for the locale
 * set at that time.
 */
#pragma once

#include <map>

#include "framework/bootstrap_service.h"
#include "framework/localization_service.h"

namespace Lumo {

struct ILoggerService;
struct ISettingsService;

// Texts by key: the default table, with those of the player's language laid over it. Templates name them, too.
class LocalizationJsonService final : public ILocalizationService, public IBootstrapService {
public:
    LocalizationJsonService(ISettingsService& settingsService, ILoggerService& loggerService);
    ~LocalizationJsonService() override;

    // A missing key gives the fallback, or the key itself if there is none, so the caller gets
    // some text to show.
    std::string GetString(std::string_view key, std::optional<std::string_view> fallbackValue) const override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(InitializeLevelType::Essential); }

private:
    using Table = std::map<std::string, std::string, std::less<>>;

    Engine::Task<Table> LoadStringsAsync(std::string locale);
    static Engine::Task<Table> FetchAsync(std::string locale);

    ISettingsService& _settingsService;
    ILoggerService& _loggerService;
    // Its std::less<> comparator lets GetString search with a string_view without building a
    // std::string for each lookup.
    Table _table;
    bool _isInitialized = false;
};

}
