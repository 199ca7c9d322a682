#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Lumo {

struct ILocalizationService {
    virtual ~ILocalizationService() = default;
    // The text of the key, else the fallback, else the key itself. May hold places like {0}: fill them with
    // Engine::Format, never with another formatter.
    virtual std::string GetString(std::string_view key,
                                  std::optional<std::string_view> fallbackValue = std::nullopt) const = 0;
};

}
