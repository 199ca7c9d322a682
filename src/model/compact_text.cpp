/*
 * Takes compact texts apart in two steps: Pieces splits a list at its commas, then NextName finds
 * a name by its colon and hands on a cursor to what stands behind it. Names and cursors are views
 * into the caller's text, which has to outlive them. Each successful take shortens the cursor's
 * Rest, so calls must follow the order of the text.
 */
#include "model/compact_text.h"

#include <algorithm>

namespace Tavren::Models::CompactText {

namespace {

bool IsDigit(char letter) {
    return letter >= '0' && letter <= '9';
}
bool IsLower(char letter) {
    return letter >= 'a' && letter <= 'z';
}
bool IsLetter(char letter) {
    return IsLower(letter) || (letter >= 'A' && letter <= 'Z');
}

template <class Test>
std::string_view TakeWhile(std::string_view& rest, Test test) {
    const std::size_t length = std::size_t(std::ranges::find_if_not(rest, test) - rest.begin());
    const std::string_view taken = rest.substr(0, length);
    rest.remove_prefix(length);
    return taken;
}

}

std::vector<std::string> Pieces(std::string_view text) {
    if (text.empty()) return {};
    std::vector<std::string> pieces = Engine::Split(text, ',');
    for (std::string& piece : pieces)
        piece = std::string(Engine::Trim(piece));
    return pieces;
}

int ParseInt(std::string_view text) {
    const std::string_view trimmed = Engine::Trim(text);
    std::string_view digits = trimmed;
    if (!digits.empty() && (digits[0] == '-' || digits[0] == '+')) digits.remove_prefix(1);
    // Refuses a blank text and a lone sign, so trimmed[0] exists below. "+-5" fails too: one sign
    // is dropped, and the other is no digit.
    if (digits.empty() || !std::ranges::all_of(digits, IsDigit))
        throw Engine::FormatException("'" + std::string(text) + "' is not a whole number.");
    const auto number = Engine::ParseInteger(trimmed[0] == '+' ? digits : trimmed);
    // The form is checked by now, so a number that can't be read counts as too large.
    if (!number || *number < INT32_MIN || *number > INT32_MAX)
        throw Engine::OverflowException("'" + std::string(text) + "' is too large for a number of 32 bits.");
    return int(*number);
}

bool Cursor::Take(char letter) {
    if (!Rest.starts_with(letter)) return false;
    Rest.remove_prefix(1);
    return true;
}

std::string_view Cursor::Digits() {
    return TakeWhile(Rest, IsDigit);
}

std::string_view Cursor::Word() {
    return TakeWhile(Rest, IsLetter);
}

std::string_view Cursor::Decimal() {
    const std::string_view start = Rest;
    const std::string_view whole = Digits();
    const std::string_view afterWhole = Rest;
    if (Take('.') && !Digits().empty()) return start.substr(0, start.size() - Rest.size());
    // Puts back a dot without digits behind it: "3.:" gives "3" and leaves ".:", while "3.5:"
    // gives "3.5" and leaves ":".
    Rest = afterWhole;
    return whole;
}

// Walks back from each colon over the letters allowed. In "+rare:4" the colon is at 5 and the name
// starts at 1, behind the plus.
bool NextName(std::string_view piece, Letters letters, std::size_t& position, Name& name) {
    while ((position = piece.find(':', position)) != std::string_view::npos) {
        // Steps past the colon even if no name stands before it, so neither this loop nor the next
        // call meets it again.
        const std::size_t colon = position++;
        std::size_t start = colon;
        while (start > 0) {
            const char letter = piece[start - 1];
            const bool belongs = letters == Letters::Lower
                                     ? IsLower(letter)
                                     : IsLetter(letter) || (letters == Letters::AnyAndDigits && IsDigit(letter));
            if (!belongs) break;
            --start;
        }
        if (start == colon) continue;
        name = {piece.substr(start, colon - start), start > 0 && piece[start - 1] == '+',
                Cursor{piece.substr(colon + 1)}};
        return true;
    }
    return false;
}

}
