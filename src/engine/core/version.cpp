#include "engine/core/version.h"

#include "engine/core/error.h"
#include "engine/core/text.h"

namespace Engine {

namespace {

constexpr int Any = -1;

struct Partial {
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
        if (allowsAny &&
            (parts[i] == "*" || parts[i] == "x" || parts[i] == "X" || (parts.size() == 1 && parts[i].empty())))
            break;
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
        const auto order = x && y ? *x <=> *y
                           : x    ? std::strong_ordering::less
                           : y    ? std::strong_ordering::greater
                                  : first[i].compare(second[i]) <=> 0;
        if (order != 0) return order;
    }
    return first.size() <=> second.size();
}

}

Version Version::Parse(std::string_view text) {
    if (text.size() > 1024 || Trim(text).empty()) Fail(text);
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
    using Sign = enum Comparator::Sign;
    if (text.size() > 2048) Fail(text);
    std::size_t start = 0;
    while (true) {
        const std::size_t end = text.find("||", start);
        const std::string alternative(Trim(text.substr(start, end - start)));
        std::vector<Comparator> comparators;
        const auto atLeast = [&](const Partial& partial) {
            comparators.push_back({Sign::GreaterOrEqual, LowestOf(partial)});
        };
        // Everything that starts with the same numbers, up to where the partial stops.
        const auto family = [&](const Partial& partial) {
            atLeast(partial);
            if (partial.Numbers[0] == Any) return;
            comparators.push_back({Sign::Less, Behind(partial, partial.Numbers[1] == Any ? 0 : 1)});
        };
        if (const std::size_t dash = alternative.find(" - "); dash != std::string::npos) {
            atLeast(ParsePartial(alternative.substr(0, dash), true));
            const Partial last = ParsePartial(alternative.substr(dash + 3), true);
            if (last.Numbers[2] != Any)
                comparators.push_back({Sign::LessOrEqual, LowestOf(last)});
            else if (last.Numbers[0] != Any)
                comparators.push_back({Sign::Less, Behind(last, last.Numbers[1] == Any ? 0 : 1)});
        } else {
            std::size_t at = 0;
            do {
                at = std::min(alternative.find_first_not_of(" ,", at), alternative.size());
                const std::size_t signEnd = std::min(alternative.find_first_not_of("<>=~^", at), alternative.size());
                const std::string sign = alternative.substr(at, signEnd - at);
                const std::size_t from = std::min(alternative.find_first_not_of(' ', signEnd), alternative.size());
                const std::size_t to = std::min(alternative.find_first_of(" ,", from), alternative.size());
                const Partial partial = ParsePartial(alternative.substr(from, to - from), true);
                at = std::min(alternative.find_first_not_of(" ,", to), alternative.size());
                const bool isWhole = partial.Numbers[2] != Any;
                const int last = partial.Numbers[1] == Any ? 0 : 1;
                if (sign.empty() || sign == "=") {
                    if (isWhole)
                        comparators.push_back({Sign::Equal, LowestOf(partial)});
                    else
                        family(partial);
                } else if (sign == ">=") {
                    atLeast(partial);
                } else if (sign == ">") {
                    comparators.push_back(isWhole ? Comparator{Sign::Greater, LowestOf(partial)}
                                                  : Comparator{Sign::GreaterOrEqual, Behind(partial, last)});
                } else if (sign == "<") {
                    comparators.push_back({Sign::Less, LowestOf(partial)});
                } else if (sign == "<=") {
                    comparators.push_back(isWhole ? Comparator{Sign::LessOrEqual, LowestOf(partial)}
                                                  : Comparator{Sign::Less, Behind(partial, last)});
                } else if (sign == "~" || sign == "~>") {
                    family(partial);
                } else if (sign == "^") {
                    atLeast(partial);
                    const int first = partial.Numbers[0] > 0 || partial.Numbers[1] == Any   ? 0
                                      : partial.Numbers[1] > 0 || partial.Numbers[2] == Any ? 1
                                                                                            : 2;
                    if (partial.Numbers[0] != Any) comparators.push_back({Sign::Less, Behind(partial, first)});
                } else {
                    Fail(text);
                }
            } while (at < alternative.size());
        }
        _alternatives.push_back(std::move(comparators));
        if (end == std::string_view::npos) return;
        start = end + 2;
    }
}

bool VersionRange::Contains(const Version& version) const {
    using Sign = enum Comparator::Sign;
    for (const std::vector<Comparator>& alternative : _alternatives) {
        bool fits = true;
        bool namesPreRelease = version.PreRelease.empty();
        for (const auto& [sign, bound] : alternative) {
            const auto order = version <=> bound;
            fits = fits && (sign == Sign::Less             ? order < 0
                            : sign == Sign::LessOrEqual    ? order <= 0
                            : sign == Sign::Equal          ? order == 0
                            : sign == Sign::GreaterOrEqual ? order >= 0
                                                           : order > 0);
            namesPreRelease = namesPreRelease ||
                              (!bound.PreRelease.empty() && bound.PreRelease != "0" && bound.Major == version.Major &&
                               bound.Minor == version.Minor && bound.Patch == version.Patch);
        }
        if (fits && namesPreRelease) return true;
    }
    return false;
}

}
