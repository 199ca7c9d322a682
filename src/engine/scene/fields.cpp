/*
 * Lists the fields of a behaviour by name and turns text into their values. Each ParseValue
 * overload reads one type and throws a FormatException that quotes the text and says what was
 * wanted. Lists and vectors are first split at white space by Words. Names of numbers and colours
 * are resolved through function pointers that are null until some other part sets them, and until
 * then such names fail like any wrong text.
 */
#include "engine/scene/fields.h"

#include <charconv>

#include "engine/core/text.h"
#include "engine/core/type_name.h"
#include "engine/scene/behaviour.h"

namespace Engine {

FieldBase::FieldBase(Behaviour* owner, std::string_view name, FieldKind kind) : _name(name), _kind(kind) {
    // Keeps a pointer, in the order in which the fields are constructed, so a field must stay
    // where it is for as long as the list is used.
    owner->_fields._fields.push_back(this);
}

FieldBase* FieldList::Find(std::string_view name) const {
    for (FieldBase* field : _fields)
        if (field->Name() == name) return field;
    return nullptr;
}

namespace Detail {

bool (*ColorByName)(std::string_view name, Color& color) = nullptr;
bool (*NumberByName)(std::string_view name, float& number) = nullptr;
void* (*ServiceByType)(std::type_index interface) = nullptr;

namespace {

[[noreturn]] void Fail(std::string_view text, std::string_view wanted) {
    throw FormatException("'" + std::string(text) + "' is not " + std::string(wanted) + ".");
}

std::vector<std::string_view> Words(std::string_view text) {
    std::vector<std::string_view> words;
    for (std::size_t start = 0; (start = text.find_first_not_of(" \t\r\n", start)) != std::string_view::npos;) {
        // The last word has no space behind it; npos is then cut down to the length. The words are
        // views and hold only as long as the text does.
        const std::size_t end = std::min(text.find_first_of(" \t\r\n", start), text.size());
        words.push_back(text.substr(start, end - start));
        start = end;
    }
    return words;
}

float ParseFloat(std::string_view text, std::string_view whole, std::string_view wanted) {
    // Numbers come first, so a name that reads as a number is never looked up. The message quotes
    // the whole text, not just this word.
    if (const std::optional<double> number = ParseNumber(text)) return float(*number);
    float named = 0.0f;
    if (!NumberByName || !NumberByName(text, named)) Fail(whole, wanted);
    return named;
}

template <std::size_t Count>
std::array<float, Count> ParseFloats(std::string_view text, std::string_view wanted) {
    const std::vector<std::string_view> words = Words(text);
    // Neither missing nor extra words pass: "1 2 3" is no Vector2.
    if (words.size() != Count) Fail(text, wanted);
    std::array<float, Count> numbers;
    for (std::size_t i = 0; i < Count; ++i)
        numbers[i] = ParseFloat(words[i], text, wanted);
    return numbers;
}

// In percent, and as exact as two digits after #RRGGBB.
float ParseOpacity(std::string_view text, std::string_view whole) {
    const std::optional<double> percent = ParseNumber(text);
    // Written as a negation so that NaN, which fails both comparisons, is turned down too.
    if (!percent || !(*percent >= 0.0 && *percent <= 100.0)) Fail(whole, "a colour with its opacity, from 0 to 100");
    // 50 gives 127.5, rounded to 128, and so 128 / 255, the same as the digits 80 in hexadecimal.
    return std::round(float(*percent) * 255.0f / 100.0f) / 255.0f;
}

}

void ParseValue(std::string_view text, bool& value) {
    if (text != "true" && text != "false") Fail(text, "true or false");
    value = text == "true";
}

void ParseValue(std::string_view text, int& value) {
    const std::optional<std::int64_t> number = ParseInteger(text);
    // The cast wraps what doesn't fit, so the comparison finds it: 2147483648 would come back as
    // -2147483648.
    if (!number || *number != std::int32_t(*number)) Fail(text, "a whole number");
    value = int(*number);
}

void ParseValue(std::string_view text, float& value) {
    value = ParseFloat(text, text, "a number");
}

void ParseValue(std::string_view text, std::string& value) {
    value = text;
}

void ParseValue(std::string_view text, Vector2& value) {
    const auto [x, y] = ParseFloats<2>(text, "two numbers");
    value = {x, y};
}

void ParseValue(std::string_view text, Vector3& value) {
    const auto [x, y, z] = ParseFloats<3>(text, "three numbers");
    value = {x, y, z};
}

void ParseValue(std::string_view text, Color& value) {
    if (!text.starts_with('#')) {
        const std::size_t slash = text.find('/');
        if (!ColorByName || !ColorByName(text.substr(0, slash), value))
            Fail(text, "a colour of the theme or #RRGGBB[AA]");
        // Replaces the alpha that came with the named colour; without a slash that one stays.
        if (slash != std::string_view::npos) value.A = ParseOpacity(text.substr(slash + 1), text);
        return;
    }
    std::uint32_t bits = 0;
    const std::string_view digits = text.substr(1);
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), bits, 16);
    // from_chars stops at the first character that is no digit, so the end is checked as well. The
    // length rules out short forms such as #FFF.
    if (error != std::errc() || end != digits.data() + digits.size() || (digits.size() != 6 && digits.size() != 8))
        Fail(text, "a colour of the theme or #RRGGBB[AA]");
    // Six digits get a full alpha at the end: FF8000 becomes FF8000FF.
    value = Color::Hex(digits.size() == 6 ? bits << 8 | 255 : bits);
}

void ParseValue(std::string_view text, std::vector<Color>& value) {
    // Emptied before parsing, so a word that fails leaves the list partly filled and the old
    // values gone.
    value.clear();
    for (const std::string_view word : Words(text))
        ParseValue(word, value.emplace_back());
}

void ParseValue(std::string_view text, std::vector<float>& value) {
    value.clear();
    for (const std::string_view word : Words(text))
        value.push_back(ParseFloat(word, text, "a list of numbers"));
}

void ParseValue(std::string_view text, std::vector<std::string>& value) {
    // Words are cut at white space and quotes mean nothing, so an entry can't contain a space.
    value.clear();
    for (const std::string_view word : Words(text))
        value.emplace_back(word);
}

std::string WantedClassName(const std::type_info& type) {
    return ShortTypeName(type);
}

}

}
