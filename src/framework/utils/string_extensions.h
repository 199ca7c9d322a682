#pragma once

#include <string>
#include <string_view>

#include "engine/core/math.h"

// Names for keys and events, and marks for rich texts.
namespace Tavren::Utils::StringExtensions {

std::string AsSnakeCase(std::string_view text);  // "MetaBoxStartOpen" gives "meta_box_start_open"
// "GarageTab" gives "Tab"; without any capital, the last letter. Raises an argument error for an empty text.
std::string AsMixedCaseLastWord(std::string_view text);

std::string AsBold(std::string_view text);
// The colour by name or as "#rrggbb".
std::string AsColored(std::string_view text, std::string_view color);
std::string AsColored(std::string_view text, Engine::Color color);
std::string AsHex(Engine::Color color);  // "#RRGGBB"
std::string AsWhite(std::string_view text);
std::string AsYellow(std::string_view text);
std::string AsRed(std::string_view text);

}
