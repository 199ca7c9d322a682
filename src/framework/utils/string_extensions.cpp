/*
 * Shapes names for keys and wraps texts in rich text tags. The colour helpers all end in the
 * AsColored that takes a colour by name, a colour value passing through AsHex first. Texts are put
 * between the tags as they are, without escaping.
 */
#include "framework/utils/string_extensions.h"

#include <algorithm>
#include <cmath>

#include "engine/core/error.h"
#include "engine/core/text.h"

namespace Tavren::Utils {

std::string StringExtensions::AsSnakeCase(std::string_view text) {
    return Engine::ToSnakeCase(text);
}

std::string StringExtensions::AsMixedCaseLastWord(std::string_view text) {
    // Decoded first, so that the cut falls between whole characters and not inside a UTF-8
    // sequence.
    const std::u32string letters = Engine::DecodeUtf8(text);
    if (letters.empty()) throw Engine::ArgumentOutOfRangeException("text");
    const auto capital = std::find_if(letters.rbegin(), letters.rend(), Engine::IsUpper);
    // The distance to rend is one more than the index: for "GarageTab" it is 7, so the cut is at
    // 6, the T.
    const std::size_t start =
        capital == letters.rend() ? letters.size() - 1 : std::size_t(letters.rend() - capital) - 1;
    return Engine::EncodeUtf8(std::u32string_view(letters).substr(start));
}

std::string StringExtensions::AsBold(std::string_view text) {
    return "<b>" + std::string(text) + "</b>";
}
std::string StringExtensions::AsColored(std::string_view text, std::string_view color) {
    return "<color=" + std::string(color) + ">" + std::string(text) + "</color>";
}
std::string StringExtensions::AsColored(std::string_view text, Engine::Color color) {
    return AsColored(text, AsHex(color));
}

std::string StringExtensions::AsHex(Engine::Color color) {
    std::string hex = "#";
    for (const float channel : {color.R, color.G, color.B}) {
        // Clamped so that both digits stay in range; 0.5 becomes 127.5, rounds to 128 and gives
        // "80".
        const int value = int(std::lround(Engine::Clamp01(channel) * 255.0f));
        hex += "0123456789ABCDEF"[value / 16];
        hex += "0123456789ABCDEF"[value % 16];
    }
    return hex;
}

std::string StringExtensions::AsWhite(std::string_view text) {
    return AsColored(text, "white");
}
std::string StringExtensions::AsYellow(std::string_view text) {
    return AsColored(text, "yellow");
}
std::string StringExtensions::AsRed(std::string_view text) {
    return AsColored(text, "red");
}

}
