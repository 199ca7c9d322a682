/*
 * Turns values into text by short forms and puts them into the places of a pattern. FormatText
 * finds each place, takes its number and form apart and asks the FormatValue for its text. That
 * picks a letter form such as "F2" or, without a letter, a custom one such as "0.##". The forms
 * with decimals go through Fixed, which rounds the decimal digits themselves, and the other
 * helpers then trim, pad or group its result.
 */
#include "engine/core/format.h"

#include <charconv>
#include <cmath>

#include "engine/core/text.h"

namespace Engine {

namespace {

// Rounded half away from zero to that many digits behind the point.
std::string Fixed(double value, int digits) {
    if (!std::isfinite(value)) return NumberText(value);
    char text[400];
    // Rounding works on the shortest text that stands for the number and not on its binary value,
    // so 1.005 with two digits gives "1.01" although the stored value lies slightly below. 400
    // letters are enough: the largest double has 309 digits, and the smallest ones need fewer than
    // 330 letters.
    std::string shortest(text, std::to_chars(text, text + sizeof text, std::fabs(value), std::chars_format::fixed).ptr);
    std::size_t point = shortest.find('.');
    if (point == std::string::npos) {
        point = shortest.size();
        shortest += '.';
    }
    // Zeros fill up to one digit more than wanted, so that the digit that decides the rounding can
    // be read.
    shortest.resize(std::max(shortest.size(), point + 2 + std::size_t(digits)), '0');
    const bool up = shortest[point + 1 + std::size_t(digits)] >= '5';
    shortest.resize(point + 1 + std::size_t(digits));
    for (std::size_t i = shortest.size(); up && i-- > 0;) {
        if (shortest[i] == '.') continue;
        if (shortest[i] != '9') {
            ++shortest[i];
            break;
        }
        shortest[i] = '0';
        // The carry has run through all digits: 9.99 with one digit goes from "9.9" to "0.0" and
        // then "10.0".
        if (i == 0) shortest.insert(0, "1");
    }
    if (digits == 0) shortest.pop_back();
    // What rounds to zero loses its sign: -0.001 with two digits is "0.00".
    const bool isZero = shortest.find_first_not_of("0.") == std::string::npos;
    return (value < 0 && !isZero ? "-" : "") + shortest;
}

// The digits that are right in every number of single precision.
std::string SevenDigits(float value) {
    if (!std::isfinite(value)) return NumberText(value);
    char text[32];
    // Six digits behind the point make seven in all. Reading them back drops the noise of the
    // wider type: 0.1f is 0.10000000149 as a double, but comes out as 0.1.
    const char* const end = std::to_chars(text, text + sizeof text, value, std::chars_format::scientific, 6).ptr;
    double rounded = 0.0;
    std::from_chars(text, end, rounded);
    return NumberText(rounded);
}

std::string Grouped(std::string text) {
    const std::size_t start = text.starts_with('-') ? 1 : 0;
    std::size_t end = std::min(text.find('.'), text.size());
    // Commas go in from the right, so the places further left stay valid: 1234567.5 gets one at 4,
    // then one at 1. Exactly three digits get none.
    while (end > start + 3)
        text.insert(end -= 3, ",");
    return text;
}

// "0.##", "000.0": zeros are always written, hashes only when there is something to write.
std::string Custom(double value, std::string_view form) {
    const std::size_t point = std::min(form.find('.'), form.size());
    const std::string_view whole = form.substr(0, point);
    const std::string_view part = point < form.size() ? form.substr(point + 1) : std::string_view();
    std::string text = Fixed(std::fabs(value), int(part.size()));
    const bool isNegative = value < 0 && text.find_first_not_of("0.") != std::string::npos;
    // With "0.##", 2.5 goes from "2.50" to "2.5", and 3 from "3.00" to "3." and, below, to "3".
    for (std::size_t i = part.size(); i > 0 && part[i - 1] == '#' && text.ends_with('0'); --i)
        text.pop_back();
    if (text.ends_with('.')) text.pop_back();
    const std::size_t digits = std::min(text.find('.'), text.size());
    const std::size_t wanted = std::size_t(std::count(whole.begin(), whole.end(), '0'));
    if (digits < wanted) text.insert(0, wanted - digits, '0');
    if (wanted == 0 && text.starts_with("0")) text.erase(0, 1);
    return (isNegative ? "-" : "") + text;
}

}

std::string FormatValue::Text(std::string_view form) const {
    if (_kind == Kind::Text) return _text;
    const double number = _kind == Kind::Integer ? double(_integer) : _number;
    if (form.empty()) {
        if (_kind == Kind::Integer) return std::to_string(_integer);
        return _kind == Kind::Single ? SevenDigits(float(_number)) : NumberText(_number);
    }
    // Lowers a letter and leaves digits, '#' and '.' as they are, so "0.##" falls through to
    // Custom.
    const char letter = char(form[0] | 0x20);
    if (letter >= 'a' && letter <= 'z') {
        const auto digits = form.size() > 1 ? ParseInteger(form.substr(1)) : std::optional<std::int64_t>();
        const int count = int(std::clamp<std::int64_t>(digits.value_or(letter == 'd' ? 0 : 2), 0, 99));
        switch (letter) {
            case 'd': {
                std::string text = std::to_string(_kind == Kind::Integer ? _integer : SaturateToInt64(_number));
                // Zeros go behind the sign: -7 as "D3" is "-007".
                const std::size_t start = text.starts_with('-') ? 1 : 0;
                if (text.size() - start < std::size_t(count))
                    text.insert(start, std::size_t(count) - (text.size() - start), '0');
                return text;
            }
            case 'f':
                return Fixed(number, count);
            case 'n':
                return Grouped(Fixed(number, count));
            case 'p':
                return Grouped(Fixed(number * 100.0, count)) + "%";
            default:
                return NumberText(number);
        }
    }
    return Custom(number, form);
}

std::string FormatText(std::string_view pattern, std::initializer_list<FormatValue> values) {
    std::string text;
    text.reserve(pattern.size() + values.size() * 8);
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const char letter = pattern[i];
        if ((letter == '{' || letter == '}') && i + 1 < pattern.size() && pattern[i + 1] == letter) {
            text += letter;
            ++i;
            continue;
        }
        const std::size_t end = letter == '{' ? pattern.find('}', i) : std::string_view::npos;
        if (end == std::string_view::npos) {
            text += letter;
            continue;
        }
        const std::string_view place = pattern.substr(i + 1, end - i - 1);
        const std::size_t colon = std::min(place.find(':'), place.size());
        const auto index = ParseInteger(place.substr(0, colon));
        // Only the brace is written; the loop then copies the rest of the place as plain text.
        if (!index || *index < 0 || std::size_t(*index) >= values.size()) {
            text += letter;
            continue;
        }
        text += values.begin()[*index].Text(colon < place.size() ? place.substr(colon + 1) : std::string_view());
        i = end;
    }
    return text;
}

}
