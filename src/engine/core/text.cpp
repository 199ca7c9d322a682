/*
 * Holds the text helpers: case mapping, UTF-8, splitting, reading and writing numbers, GUIDs,
 * Base64 and hashing. Case work goes from bytes to code points through DecodeUtf8, applies Lower
 * or Upper to one code point at a time, and goes back through EncodeUtf8. Lower and Upper share
 * the tables of runs and pairs, so an alphabet added there works in both directions.
 */
#include "engine/core/text.h"

#include <openssl/evp.h>

#include <charconv>
#include <cmath>
#include <cwctype>
#include <random>

#include "engine/core/error.h"

namespace Engine {

namespace {

// Lower and upper case stand at a fixed distance in long runs of the alphabets that the game can show; in others they
// alternate, the capital first.
struct Run {
    char32_t FirstUpper, LastUpper;
    // Added to a capital to get its small letter; negative where the small letter stands lower, as
    // U+0178 minus 121 gives U+00FF.
    int ToLower;
};
constexpr Run runs[] = {{U'A', U'Z', 32},    {0xC0, 0xD6, 32},   {0xD8, 0xDE, 32},       {0x178, 0x178, -121},
                        {0x386, 0x386, 38},  {0x388, 0x38A, 37}, {0x38C, 0x38C, 64},     {0x38E, 0x38F, 63},
                        {0x391, 0x3A1, 32},  {0x3A3, 0x3AB, 32}, {0x400, 0x40F, 80},     {0x410, 0x42F, 32},
                        {0x4C0, 0x4C0, 15},  {0x531, 0x556, 48}, {0x10A0, 0x10C5, 7264}, {0x1E9E, 0x1E9E, -7615},
                        {0xFF21, 0xFF3A, 32}};
struct Pairs {
    char32_t First, Last;
    // When false, the odd code is the capital: 0x139 goes with 0x13A.
    bool EvenIsUpper;
};
constexpr Pairs pairs[] = {{0x100, 0x12F, true},  {0x132, 0x137, true},  {0x139, 0x148, false}, {0x14A, 0x177, true},
                           {0x179, 0x17E, false}, {0x1CD, 0x1DC, false}, {0x1DE, 0x1EF, true},  {0x1F8, 0x21F, true},
                           {0x222, 0x233, true},  {0x370, 0x373, true},  {0x3D8, 0x3EF, true},  {0x460, 0x481, true},
                           {0x48A, 0x4BF, true},  {0x4C1, 0x4CE, false}, {0x4D0, 0x52F, true},  {0x1E00, 0x1E95, true},
                           {0x1EA0, 0x1EFF, true}};

char32_t Lower(char32_t letter) {
    for (const Run& run : runs)
        if (letter >= run.FirstUpper && letter <= run.LastUpper) return char32_t(std::int64_t(letter) + run.ToLower);
    for (const Pairs& range : pairs)
        if (letter >= range.First && letter <= range.Last)
            return ((letter % 2 == 0) == range.EvenIsUpper) ? letter + 1 : letter;
    return letter;
}

char32_t Upper(char32_t letter) {
    // Must come before the runs, whose entry for U+1E9E would turn it into that capital.
    if (letter == 0xDF) return letter;  // the sharp s has no single capital in use
    for (const Run& run : runs) {
        // Shifts the capitals' bounds to those of the small letters: 0x410 to 0x42F becomes 0x430
        // to 0x44F.
        const char32_t first = char32_t(std::int64_t(run.FirstUpper) + run.ToLower);
        const char32_t last = char32_t(std::int64_t(run.LastUpper) + run.ToLower);
        if (letter >= first && letter <= last) return char32_t(std::int64_t(letter) - run.ToLower);
    }
    // The final sigma lies in the gap between two runs and shares its capital with the ordinary
    // one, so EqualsIgnoreCase takes both as equal.
    if (letter == 0x3C2) return 0x3A3;
    for (const Pairs& range : pairs)
        if (letter >= range.First && letter <= range.Last)
            return ((letter % 2 == 0) == range.EvenIsUpper) ? letter : letter - 1;
    return letter;
}

template <class Map>
std::string MapLetters(std::string_view text, Map map) {
    std::u32string letters = DecodeUtf8(text);
    for (char32_t& letter : letters)
        letter = map(letter);
    return EncodeUtf8(letters);
}

template <class T>
std::string ShortestText(T value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    // Zero lies below the limit for the fixed form and would come out as "0e+00".
    if (value == T(0)) return std::signbit(value) ? "-0" : "0";
    char text[64];
    const T size = std::fabs(value);
    // Left to itself, to_chars picks the shorter form and writes 100000 as "1e+05"; here it stays
    // "100000", and only 1e15 becomes "1e+15".
    const auto form = size >= T(1e-5) && size < T(1e15) ? std::chars_format::fixed : std::chars_format::scientific;
    return {text, std::to_chars(text, text + sizeof text, value, form).ptr};
}

}

std::string ToUpper(std::string_view text) {
    return MapLetters(text, Upper);
}
std::string ToLower(std::string_view text) {
    return MapLetters(text, Lower);
}
bool IsUpper(char32_t letter) {
    return Lower(letter) != letter;
}
bool IsLower(char32_t letter) {
    // Upper leaves the sharp s unchanged, so it has to be named here.
    return Upper(letter) != letter || letter == 0xDF;
}
bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    return a == b || ToUpper(a) == ToUpper(b);
}

std::string ToSnakeCase(std::string_view text) {
    const std::u32string letters = DecodeUtf8(text);
    std::u32string words;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        // A capital starts a word after a small letter, or before one, which ends a run of
        // capitals: "HTTPServer" gives "http_server". A digit is no small letter, so "Vec2D" gives
        // "vec2d".
        const bool startsWord = i > 0 && IsUpper(letters[i]) &&
                                (IsLower(letters[i - 1]) || (i + 1 < letters.size() && IsLower(letters[i + 1])));
        if (startsWord) words += U'_';
        words += Lower(letters[i]);
    }
    return EncodeUtf8(words);
}

std::u32string DecodeUtf8(std::string_view text) {
    std::u32string letters;
    letters.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        const auto lead = std::uint8_t(text[i]);
        // 0xC0, 0xC1 and everything from 0xF5 up can't start a valid sequence; like stray
        // continuation bytes they get length 0.
        const int length = lead < 0x80                   ? 1
                           : lead >= 0xC2 && lead < 0xE0 ? 2
                           : lead >= 0xE0 && lead < 0xF0 ? 3
                           : lead >= 0xF0 && lead < 0xF5 ? 4
                                                         : 0;
        // Keeps the payload bits of the lead byte, 0x0F for three bytes: E2 82 AC starts with 2
        // and grows to 0x20AC.
        char32_t letter = length == 1 ? lead : lead & (0x7F >> length);
        // Checked before the loop, so a sequence cut off at the end is not read past it.
        bool isWhole = length > 0 && i + std::size_t(length) <= text.size();
        for (int k = 1; isWhole && k < length; ++k) {
            const auto next = std::uint8_t(text[i + std::size_t(k)]);
            isWhole = (next & 0xC0) == 0x80;
            letter = (letter << 6) | (next & 0x3F);
        }
        // The smallest letter that needs each length. Anything less is an overlong form, such as
        // E0 80 80 for zero.
        constexpr char32_t lowest[] = {0, 0, 0x80, 0x800, 0x10000};
        isWhole = isWhole && letter >= lowest[length] && letter <= 0x10FFFF && (letter < 0xD800 || letter > 0xDFFF);
        letters += isWhole ? letter : U'\uFFFD';
        // A broken sequence costs one byte, so decoding picks up again at the next possible lead:
        // a lone E2 82 gives two U+FFFD.
        i += isWhole ? std::size_t(length) : 1;
    }
    return letters;
}

std::string EncodeUtf8(std::u32string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    // Letters must already be valid code points, as those from DecodeUtf8 are; their range isn't
    // checked here.
    for (const char32_t letter : text) {
        if (letter < 0x80) {
            bytes += char(letter);
        } else if (letter < 0x800) {
            bytes += {char(0xC0 | (letter >> 6)), char(0x80 | (letter & 0x3F))};
        } else if (letter < 0x10000) {
            bytes += {char(0xE0 | (letter >> 12)), char(0x80 | ((letter >> 6) & 0x3F)), char(0x80 | (letter & 0x3F))};
        } else {
            bytes += {char(0xF0 | (letter >> 18)), char(0x80 | ((letter >> 12) & 0x3F)),
                      char(0x80 | ((letter >> 6) & 0x3F)), char(0x80 | (letter & 0x3F))};
        }
    }
    return bytes;
}

std::string FirstLetters(std::string_view text, std::size_t count) {
    std::size_t end = 0;
    // Bytes of the form 10xxxxxx continue a letter and aren't counted. With count 1, C3 A9 31
    // stops at 31 and keeps two bytes.
    for (; end < text.size(); ++end)
        if ((std::uint8_t(text[end]) & 0xC0) != 0x80 && count-- == 0) break;
    return std::string(text.substr(0, end));
}

// Returns a view into the caller's text, which must outlive it. Only these ASCII blanks are cut.
std::string_view Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    const std::size_t start = text.find_first_not_of(blanks);
    if (start == std::string_view::npos) return {};
    return text.substr(start, text.find_last_not_of(blanks) - start + 1);
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (std::size_t start = 0;;) {
        const std::size_t end = text.find(separator, start);
        // For the last part end is npos, and substr clips the length. Empty parts are kept: "a,,b"
        // gives three, and an empty text gives one.
        parts.emplace_back(text.substr(start, end - start));
        if (end == std::string_view::npos) return parts;
        start = end + 1;
    }
}

std::string Replace(std::string text, std::string_view what, std::string_view by) {
    // An empty text is found at every position, so the loop would not end.
    if (what.empty()) return text;
    // Stepping over the inserted text keeps it from being searched, so replacing "a" by "aa" ends.
    for (std::size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += by.size())
        text.replace(at, what.size(), by);
    return text;
}

bool StartsWith(std::string_view text, std::string_view start) {
    return text.starts_with(start);
}

std::optional<std::int64_t> ParseInteger(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // A number that stops short of the end, as in "12px", or doesn't fit 64 bits gives nothing.
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return {};
    return value;
}

std::optional<double> ParseNumber(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    double value = 0;
    // from_chars ignores the locale and also reads "NaN" and "Infinity", so what NumberText writes
    // comes back.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return {};
    return value;
}

std::string NumberText(float value) {
    return ShortestText(value);
}
std::string NumberText(double value) {
    return ShortestText(value);
}

std::string NewGuid() {
    std::random_device device;
    std::uint8_t bytes[16];
    for (int i = 0; i < 16; i += 4) {
        const std::uint32_t draw = device();
        for (int k = 0; k < 4; ++k)
            bytes[i + k] = std::uint8_t(draw >> (8 * k));
    }
    // Marks version 4, and the next line the standard variant: the third group starts with 4, the
    // fourth with 8, 9, a or b.
    bytes[6] = (bytes[6] & 0x0F) | 0x40;
    bytes[8] = (bytes[8] & 0x3F) | 0x80;
    std::string text;
    for (int i = 0; i < 16; ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

std::string ToBase64(std::string_view bytes) {
    // Every three bytes begun take four characters; one more holds the zero that EVP_EncodeBlock
    // writes at the end, which resize cuts off.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                            reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()))));
    return text;
}

std::string FromBase64(std::string_view text) {
    text = Trim(text);
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    const int length = text.empty()
                           ? 0
                           : EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                             reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    if (length < 0 || text.size() % 4 != 0) throw FormatException("The text is not Base64.");
    // EVP_DecodeBlock counts the padding as zero bytes: "QQ==" gives 3, and taking off 2 leaves
    // the one byte "A".
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(std::size_t(length) - padding);
    return bytes;
}

std::string Sha256(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_sha256(), nullptr))
        throw InvalidOperationException("SHA-256 is not available.");
    std::string text;
    for (unsigned int i = 0; i < length; ++i) {
        // The high half of the byte goes first; the 32 bytes give 64 digits.
        text += "0123456789abcdef"[digest[i] >> 4];
        text += "0123456789abcdef"[digest[i] & 15];
    }
    return text;
}

}
