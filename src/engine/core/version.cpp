/*
 * Parses versions and ranges and decides whether a version lies in a range. ParsePartial turns
 * text into up to three numbers, with Any for those left open; LowestOf and Behind turn that into
 * the ends of an interval. The VersionRange constructor splits its text at "||", and
 * ReadAlternative rewrites each piece into plain bounds, so Contains needs only comparisons: one
 * alternative must have all its bounds met. Malformed text ends in Fail, which raises a
 * FormatException.
 */
#include "engine/core/version.h"

#include "engine/core/error.h"
#include "engine/core/text.h"

namespace Engine {

namespace {

constexpr int Any = -1;

struct Partial {
    // Filled from the left, so after the first Any the rest are Any too; LastNumber relies on it.
    int Numbers[3] = {Any, Any, Any};
    std::string PreRelease;
    std::string Build;
};

[[noreturn]] void Fail(std::string_view text) {
    throw FormatException("'" + std::string(text.substr(0, 64)) + "' is not a version.");
}

// "1.2.3-beta+7", "v1.2", "1.x", "*".
Partial ParsePartial(std::string_view text, bool allowsAny) {
    const std::string_view whole = text;
    Partial partial;
    text = Trim(text);
    if (text.starts_with('v') || text.starts_with('V') || text.starts_with('=')) text = Trim(text.substr(1));
    // The build goes first since it may hold dashes: "1.2.3+a-b" has no pre-release.
    if (const std::size_t plus = text.find('+'); plus != std::string_view::npos) {
        partial.Build = text.substr(plus + 1);
        text = text.substr(0, plus);
    }
    if (const std::size_t dash = text.find('-'); dash != std::string_view::npos) {
        partial.PreRelease = text.substr(dash + 1);
        if (partial.PreRelease.empty()) Fail(whole);
        text = text.substr(0, dash);
    }
    const std::vector<std::string> parts = Split(text, '.');
    if (parts.size() > 3) Fail(whole);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        // A wildcard ends the reading, so "1.x.3" means the same as "1". A text that is empty by
        // now counts as "*".
        if (allowsAny &&
            (parts[i] == "*" || parts[i] == "x" || parts[i] == "X" || (parts.size() == 1 && parts[i].empty())))
            break;
        // ParseInteger trims its text, so the sizes are compared below to refuse blanks inside, as
        // in "1. 2".
        const auto number = ParseInteger(parts[i]);
        // One more must be a number too: ranges end before it.
        if (!number || *number < 0 || *number >= INT32_MAX || Trim(parts[i]).size() != parts[i].size()) Fail(whole);
        partial.Numbers[i] = int(*number);
    }
    return partial;
}

Version LowestOf(const Partial& partial) {
    return {std::max(partial.Numbers[0], 0), std::max(partial.Numbers[1], 0), std::max(partial.Numbers[2], 0),
            partial.PreRelease, partial.Build};
}

// The first version behind all that share the numbers up to that one.
Version Behind(const Partial& partial, int number) {
    const Version lowest = LowestOf(partial);
    // "0" is the lowest pre-release, so a Less bound on 1.3.0-0 shuts out the pre-releases of
    // 1.3.0 as well. "1.2" with number 1 gives that 1.3.0-0.
    if (number == 0) return {lowest.Major + 1, 0, 0, "0", ""};
    if (number == 1) return {lowest.Major, lowest.Minor + 1, 0, "0", ""};
    return {lowest.Major, lowest.Minor, lowest.Patch + 1, "0", ""};
}

std::strong_ordering ComparePreRelease(const std::string& a, const std::string& b) {
    // A release comes after all of its pre-releases.
    if (a.empty() || b.empty()) return a.empty() <=> b.empty();
    const std::vector<std::string> first = Split(a, '.');
    const std::vector<std::string> second = Split(b, '.');
    for (std::size_t i = 0; i < first.size() && i < second.size(); ++i) {
        const auto x = ParseInteger(first[i]);
        const auto y = ParseInteger(second[i]);
        // Numbers compare by value and come before words: beta.2, beta.10, beta.x. Words compare
        // byte by byte.
        const auto order = x && y ? *x <=> *y
                           : x    ? std::strong_ordering::less
                           : y    ? std::strong_ordering::greater
                                  : first[i].compare(second[i]) <=> 0;
        if (order != 0) return order;
    }
    // With all shared parts equal the longer one comes later: "beta" before "beta.1".
    return first.size() <=> second.size();
}

using Sign = enum Detail::VersionBound::Sign;
using Bounds = std::vector<Detail::VersionBound>;

// The last number that "1.x" or "1.2" gives.
int LastNumber(const Partial& partial) {
    return partial.Numbers[1] == Any ? 0 : 1;
}

// "1.2 - 1.4"
Bounds Between(const Partial& first, const Partial& last) {
    // An upper end with numbers left open takes in its whole family: "1.2 - 1.4" ends before
    // 1.5.0-0, while "1.2 - 1.4.3" ends with 1.4.3 itself. A "*" sets no upper end.
    Bounds bounds = {{Sign::GreaterOrEqual, LowestOf(first)}};
    if (last.Numbers[2] != Any)
        bounds.push_back({Sign::LessOrEqual, LowestOf(last)});
    else if (last.Numbers[0] != Any)
        bounds.push_back({Sign::Less, Behind(last, LastNumber(last))});
    return bounds;
}

// All from the lowest one on that share the numbers up to that one.
Bounds Family(const Partial& partial, int number) {
    // "~1.2.3" with number 1 gives at least 1.2.3 and less than 1.3.0-0; "*" gives at least 0.0.0
    // alone.
    Bounds bounds = {{Sign::GreaterOrEqual, LowestOf(partial)}};
    if (partial.Numbers[0] != Any) bounds.push_back({Sign::Less, Behind(partial, number)});
    return bounds;
}

// "^0.2.3": the first number that isn't zero says what must stay.
int FirstNumber(const Partial& partial) {
    // "^1.2.3" stays below 2.0.0-0, "^0.2.3" below 0.3.0-0 and "^0.0.3" below 0.0.4-0. Numbers
    // left open end the search: "^0" gives 0 and "^0.0" gives 1.
    if (partial.Numbers[0] > 0 || partial.Numbers[1] == Any) return 0;
    return partial.Numbers[1] > 0 || partial.Numbers[2] == Any ? 1 : 2;
}

Bounds Compared(std::string_view sign, const Partial& partial) {
    const bool isWhole = partial.Numbers[2] != Any;
    const Version lowest = LowestOf(partial);
    const int last = LastNumber(partial);
    if (sign.empty() || sign == "=") return isWhole ? Bounds{{Sign::Equal, lowest}} : Family(partial, last);
    if (sign == "~" || sign == "~>") return Family(partial, last);
    if (sign == "^") return Family(partial, FirstNumber(partial));
    if (sign == "<") return {{Sign::Less, lowest}};
    if (sign == ">=") return {{Sign::GreaterOrEqual, lowest}};
    // A version with numbers left open stands for its whole family: "<=1.2" runs to the end of it,
    // below 1.3.0-0, and ">1.2" starts there.
    if (sign == "<=")
        return {isWhole ? Bounds::value_type{Sign::LessOrEqual, lowest}
                        : Bounds::value_type{Sign::Less, Behind(partial, last)}};
    if (sign == ">")
        return {isWhole ? Bounds::value_type{Sign::Greater, lowest}
                        : Bounds::value_type{Sign::GreaterOrEqual, Behind(partial, last)}};
    Fail(sign);
}

// "1.2 - 1.4", or comparisons that all hold: ">=1.2, <2".
Bounds ReadAlternative(std::string_view text) {
    // The blanks tell a span from the dash of a pre-release, as in "1.2.3-beta".
    if (const std::size_t dash = text.find(" - "); dash != std::string_view::npos)
        return Between(ParsePartial(text.substr(0, dash), true), ParsePartial(text.substr(dash + 3), true));
    const auto skip = [text](const char* letters, std::size_t from) {
        return std::min(text.find_first_not_of(letters, from), text.size());
    };
    Bounds all;
    std::size_t at = skip(" ,", 0);
    // Runs at least once, so an empty text reads as "*". In ">=1.2, <2" the first pass takes ">="
    // and "1.2", the second "<" and "2".
    do {
        const std::size_t signEnd = skip("<>=~^", at);
        const std::size_t from = skip(" ", signEnd);
        const std::size_t to = std::min(text.find_first_of(" ,", from), text.size());
        std::ranges::copy(Compared(text.substr(at, signEnd - at), ParsePartial(text.substr(from, to - from), true)),
                          std::back_inserter(all));
        at = skip(" ,", to);
    } while (at < text.size());
    return all;
}

}

Version Version::Parse(std::string_view text) {
    if (text.size() > 1024 || Trim(text).empty()) Fail(text);
    // Missing numbers become 0: "v1.2" gives 1.2.0.
    return LowestOf(ParsePartial(text, false));
}

std::string Version::Text() const {
    std::string text = std::to_string(Major) + "." + std::to_string(Minor) + "." + std::to_string(Patch);
    if (!PreRelease.empty()) text += "-" + PreRelease;
    if (!Build.empty()) text += "+" + Build;
    return text;
}

std::strong_ordering Version::operator<=>(const Version& other) const {
    if (const auto order = std::tie(Major, Minor, Patch) <=> std::tie(other.Major, other.Minor, other.Patch);
        order != 0)
        return order;
    return ComparePreRelease(PreRelease, other.PreRelease);
}

VersionRange::VersionRange(std::string_view text) {
    if (text.size() > 2048) Fail(text);
    // After the last piece end is npos; start then wraps around, but the loop ends before using
    // it.
    for (std::size_t start = 0, end = 0; end != std::string_view::npos; start = end + 2) {
        end = text.find("||", start);
        _alternatives.push_back(ReadAlternative(Trim(text.substr(start, end - start))));
    }
}

bool VersionRange::Contains(const Version& version) const {
    for (const Bounds& alternative : _alternatives) {
        bool fits = true;
        bool namesPreRelease = version.PreRelease.empty();
        for (const auto& [sign, bound] : alternative) {
            const auto order = version <=> bound;
            fits = fits && (sign == Sign::Less             ? order < 0
                            : sign == Sign::LessOrEqual    ? order <= 0
                            : sign == Sign::Equal          ? order == 0
                            : sign == Sign::GreaterOrEqual ? order >= 0
                                                           : order > 0);
            // Pre-releases must be asked for by a bound in this same alternative: "^1.2.3-beta"
            // takes 1.2.3-rc but not 1.3.0-beta. The "0" that Behind adds doesn't count as asking.
            namesPreRelease = namesPreRelease ||
                              (!bound.PreRelease.empty() && bound.PreRelease != "0" && bound.Major == version.Major &&
                               bound.Minor == version.Minor && bound.Patch == version.Patch);
        }
        if (fits && namesPreRelease) return true;
    }
    return false;
}

}
