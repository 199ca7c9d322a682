#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8. Nothing here depends on the device's language.
namespace Engine {

// By Unicode rules.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
bool IsUpper(char32_t letter);
bool IsLower(char32_t letter);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);

// "MetaBoxStartOpen" gives "meta_box_start_open": an underscore before each capital that starts a new word.
std::string ToSnakeCase(std::string_view text);

// Broken sequences decode to U+FFFD.
std::u32string DecodeUtf8(std::string_view text);
std::string EncodeUtf8(std::u32string_view text);
// The first letters; never cuts one in two.
std::string FirstLetters(std::string_view text, std::size_t count);

std::string_view Trim(std::string_view text);
std::vector<std::string> Split(std::string_view text, char separator);
std::string Replace(std::string text, std::string_view what, std::string_view by);
bool StartsWith(std::string_view text, std::string_view start);

// The whole text must be a number, but for blanks around it.
std::optional<std::int64_t> ParseInteger(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);
// The shortest form that reads back to the same value, with a point; a whole number has no fraction.
std::string NumberText(float value);
std::string NumberText(double value);

// "3f2504e0-4f89-41d3-9a0c-0305e82c3301", random, in lower case.
std::string NewGuid();
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);  // raises a format error
// Lower-case hexadecimal.
std::string Sha256(std::string_view bytes);

}
