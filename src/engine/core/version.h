#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A semantic version.
struct Version {
    int Major = 0;
    int Minor = 0;
    int Patch = 0;
    std::string PreRelease;
    std::string Build;  // says nothing about the order

    // Lenient: blanks around it, a leading v, leading zeros and missing numbers are fine; up to 1024 characters.
    // Raises a format error.
    static Version Parse(std::string_view text);
    std::string Text() const;
    std::strong_ordering operator<=>(const Version& other) const;
    bool operator==(const Version& other) const { return (*this <=> other) == 0; }
};

namespace Detail {
struct VersionBound {
    enum class Sign { Less, LessOrEqual, Equal, GreaterOrEqual, Greater } Sign;
    Version Version;
};
}

// A range of versions in the usual notation: ">= 0.12.x", "^1.2 || ~2.3.4", "1.2 - 1.4", "*"; up to 2048 characters.
class VersionRange {
public:
    explicit VersionRange(std::string_view text);  // raises a format error
    // A pre-release satisfies only a range that names a pre-release of the same three numbers.
    bool Contains(const Version& version) const;

private:
    std::vector<std::vector<Detail::VersionBound>> _alternatives;  // in each of them, all bounds hold
};

}
