/*
 * Finds a motion file among the assets and gives checked access to its XML. Readers open a place,
 * ask for the top element, then read attributes from its nodes. Whatever doesn't fit ends in an
 * error, so callers need not test the results.
 */
#include "engine/motion/motion_file.h"

#include <algorithm>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"

namespace Engine {

// "doors/Open" gives the name "clips/doors/Open.xml". File is built from Name, so Name must stay
// declared first.
MotionFile::Place::Place(std::string_view path)
    : Name("clips/" + std::string(path) + ".xml"), File(World::Current().Settings().Assets / Name) {}

MotionFile MotionFile::Open(const Place& place) {
    if (!std::filesystem::exists(place.File)) throw FormatException("There is no " + place.Name + " in the assets.");
    return MotionFile(place.Name, ReadFile(place.File));
}

pugi::xml_node MotionFile::Top(const char* element) const {
    // Qualified, because the overload in this class hides the one of XmlFile.
    const pugi::xml_node top = XmlFile::Top();
    if (std::string_view(top.name()) != element) Fail(top, "expected <" + std::string(element) + "> at the top.");
    return top;
}

std::string MotionFile::Text(pugi::xml_node node, const char* attribute, const char* fallback) const {
    return node.attribute(attribute).as_string(fallback);
}

std::string MotionFile::Required(pugi::xml_node node, const char* attribute) const {
    const std::string text = Text(node, attribute);
    // A missing attribute and an empty one both count as absent.
    if (text.empty()) Fail(node, "needs the attribute \"" + std::string(attribute) + "\".");
    return text;
}

float MotionFile::Number(pugi::xml_node node, const char* attribute, float fallback) const {
    const pugi::xml_attribute found = node.attribute(attribute);
    // Only a missing attribute yields the fallback; one that is there but can't be read as a
    // finite number is an error.
    if (!found) return fallback;
    const std::optional<double> number = ParseNumber(found.value());
    if (!number || !std::isfinite(*number))
        Fail(node, std::string(attribute) + "=\"" + found.value() + "\" is no number.");
    return float(*number);
}

// An empty list allows no attribute at all.
void MotionFile::Allow(pugi::xml_node node, std::initializer_list<std::string_view> attributes) const {
    for (const pugi::xml_attribute attribute : node.attributes())
        if (std::find(attributes.begin(), attributes.end(), attribute.name()) == attributes.end())
            Fail(node, "has no attribute \"" + std::string(attribute.name()) + "\".");
}

}
