/*
 * Turns the attributes of an XML element into text, numbers, vectors and choices, and finds
 * colours by name. Every getter ends up in Has, which records the name it is asked for. Finish
 * compares the element with that record, so it has to come after the last getter. All numbers pass
 * through one parser, Split, and bad input ends in Fail, which reports it against the element.
 * Colours are looked up in a palette kept between calls, then handed to the general value parser.
 */
#include "engine/stage/model_text.h"

#include <charconv>
#include <filesystem>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/text.h"
#include "engine/core/xml_file.h"
#include "engine/draw/asset_folder.h"
#include "engine/scene/fields.h"

namespace Engine::Modelling {

void Attributes::Fail(const std::string& what) const {
    _file.Fail(_node, what);
}

// Records the name even when the attribute is absent, so Finish can list it as known. An attribute
// written with an empty value still counts as present.
bool Attributes::Has(const char* name) {
    _known.insert(name);
    return !_node.attribute(name).empty();
}

std::string Attributes::Text(const char* name, std::string fallback) {
    return Has(name) ? std::string(_node.attribute(name).value()) : std::move(fallback);
}

std::vector<float> Attributes::Split(const char* name, std::string_view text) {
    std::vector<float> numbers;
    const char* at = text.data();
    const char* const end = at + text.size();
    while (true) {
        while (at != end && (*at == ' ' || *at == '\n' || *at == '\t' || *at == '\r'))
            ++at;
        if (at == end) return numbers;
        // from_chars takes a minus but no plus, so "+2.5" would fail without this step.
        if (*at == '+') ++at;
        float number = 0.0f;
        const auto [next, error] = std::from_chars(at, end, number);
        // A number has to end at a blank or at the end of the text, so "1.5m" fails. from_chars
        // also reads "inf" and "nan", which are refused here.
        if (error != std::errc() || !std::isfinite(number) ||
            (next != end && std::string_view(" \n\t\r").find(*next) == std::string_view::npos))
            Fail(std::string(name) + "=\"" + std::string(text) + "\" is no list of numbers.");
        numbers.push_back(number);
        at = next;
    }
}

std::vector<float> Attributes::Numbers(const char* name) {
    return Split(name, Text(name));
}

// An absent attribute gives the fallback; an empty one holds no number and fails.
float Attributes::Number(const char* name, float fallback) {
    if (!Has(name)) return fallback;
    const std::vector<float> numbers = Numbers(name);
    if (numbers.size() != 1) Fail(std::string(name) + " takes one number.");
    return numbers[0];
}

// Both bounds are included. The fallback takes the same check, so one outside the bounds fails
// even when nothing is written. "3.0" passes as 3.
int Attributes::Whole(const char* name, int fallback, int low, int high) {
    const float number = Number(name, float(fallback));
    if (number != std::floor(number) || number < float(low) || number > float(high))
        Fail(std::string(name) + " takes a whole number from " + std::to_string(low) + " to " + std::to_string(high) +
             ".");
    return int(number);
}

// The order of the words matters: false is 0 and true is 1, the same as the fallback turned into
// an int.
bool Attributes::Flag(const char* name, bool fallback) {
    return Choice(name, {"false", "true"}, int(fallback)) == 1;
}

Vector3 Attributes::Vector(const char* name, Vector3 fallback) {
    if (!Has(name)) return fallback;
    const std::vector<float> numbers = Numbers(name);
    if (numbers.size() == 1) return Vector3::One() * numbers[0];
    if (numbers.size() != 3) Fail(std::string(name) + " takes one number or three.");
    return {numbers[0], numbers[1], numbers[2]};
}

std::vector<Vector3> Attributes::Points(const char* name, int low, int high, Vector3 fallback) {
    std::vector<Vector3> points;
    if (!Has(name)) return points;
    for (const std::string& group : Engine::Split(Text(name), ',')) {
        const std::vector<float> numbers = Split(name, group);
        // A group of blanks alone is passed over, so numbers[0] below exists. With 2 to 3 numbers
        // and a fallback Z of 9, "1 2, 3 4 5" gives (1, 2, 9) and (3, 4, 5).
        if (numbers.empty()) continue;
        if (int(numbers.size()) < low || int(numbers.size()) > high)
            Fail(std::string(name) + " takes " + std::to_string(low) +
                 (high > low ? " to " + std::to_string(high) : std::string()) + " numbers between commas, not \"" +
                 std::string(Trim(group)) + "\".");
        points.emplace_back(numbers[0], numbers.size() > 1 ? numbers[1] : fallback.Y,
                            numbers.size() > 2 ? numbers[2] : fallback.Z);
    }
    return points;
}

// Returns the position of the word in the list, so callers depend on its order. Upper and lower
// case differ.
int Attributes::Choice(const char* name, std::initializer_list<const char*> words, int fallback) {
    if (!Has(name)) return fallback;
    const std::string text = Text(name);
    std::string known;
    for (const char* const* word = words.begin(); word != words.end(); ++word) {
        if (text == *word) return int(word - words.begin());
        known += (known.empty() ? "" : ", ") + std::string(*word);
    }
    Fail(std::string(name) + "=\"" + text + "\" is none of " + known + ".");
}

void Attributes::Require(const char* name) {
    if (!Has(name)) Fail(std::string("needs ") + name + ".");
}

void Attributes::Finish() {
    for (const pugi::xml_attribute attribute : _node.attributes()) {
        if (_known.contains(std::string_view(attribute.name()))) continue;
        std::string known;
        for (const std::string& name : _known)
            known += (known.empty() ? "" : ", ") + name;
        Fail("has no attribute " + std::string(attribute.name()) + "; it knows " + known + ".");
    }
}

bool AssetExists(const std::string& path) {
    // With an error code a path that can't be examined gives false instead of an exception.
    std::error_code ignored;
    return path.find("..") == std::string::npos && std::filesystem::is_regular_file(AssetFolder() / path, ignored);
}

XmlFile ReadAsset(const std::string& path) {
    return {"assets/" + path, ReadFile(AssetFolder() / path)};
}

namespace {
// Read once for each folder of assets.
const std::map<std::string, Color, std::less<>>& Palette() {
    static std::filesystem::path folder;
    static std::map<std::string, Color, std::less<>> colors;
    if (folder == AssetFolder()) return colors;
    // Set before the file is read: the loop below calls FindColor, which comes back here and would
    // otherwise start reading again without end.
    folder = AssetFolder();
    colors.clear();
    if (!AssetExists("models/palette.xml")) return colors;
    const XmlFile file = ReadAsset("models/palette.xml");
    for (const pugi::xml_attribute attribute : file.Top().attributes()) {
        Color color;
        // The leading # keeps an entry from being the name of another colour.
        if (attribute.value()[0] != '#' || !FindColor(attribute.value(), color))
            file.Fail(file.Top(), std::string(attribute.name()) + " is no colour like #RRGGBB.");
        colors[attribute.name()] = color;
    }
    return colors;
}
}

// The palette is asked first, so its entry wins over a name that ParseValue knows too.
// ParseValue's Error becomes false here.
bool FindColor(std::string_view name, Color& color) {
    const auto& palette = Palette();
    if (const auto found = palette.find(name); found != palette.end()) {
        color = found->second;
        return true;
    }
    try {
        Detail::ParseValue(name, color);
        return true;
    } catch (const Error&) {
        return false;
    }
}

}
