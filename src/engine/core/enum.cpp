/*
 * Translates between enum values and their names through a table, with the plain number as the
 * fallback in both directions. Names must match exactly, including case.
 */
#include "engine/core/enum.h"

#include <charconv>

#include "engine/core/error.h"

namespace Engine {

// If several names share a value, the first in the table is written.
std::string EnumText(std::span<const EnumName> names, long long value) {
    for (const EnumName& name : names)
        if (name.Value == value) return std::string(name.Name);
    return std::to_string(value);
}

bool TryParseEnum(std::span<const EnumName> names, std::string_view text, long long& value) {
    for (const EnumName& name : names)
        if (name.Name == text) {
            value = name.Value;
            return true;
        }
    // The number must fill the whole text: "12x" fails, though value already holds 12 by then, so
    // callers should use it only after true.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() && !text.empty();
}

long long ParseEnum(std::span<const EnumName> names, std::string_view text) {
    long long value = 0;
    if (!TryParseEnum(names, text, value))
        throw ArgumentException("Requested value '" + std::string(text) + "' was not found.");
    return value;
}

}
