/*
 * Parses the text once, on construction, and turns byte offsets into line numbers when something
 * fails. Both forms of Fail end in the one that throws, so their messages share one form.
 */
#include "engine/core/xml_file.h"

#include "engine/core/error.h"

namespace Engine {

XmlFile::XmlFile(std::string name, std::string text) : _name(std::move(name)), _text(std::move(text)) {
    const pugi::xml_parse_result result = _document.load_buffer(_text.data(), _text.size());
    if (!result) Fail(result.offset, result.description());
    CheckAttributes(Top());
}

void XmlFile::CheckAttributes(const pugi::xml_node& node) const {
    // Looking up a name gives the first attribute that has it, so a second one differs from what
    // is found.
    for (pugi::xml_attribute one = node.first_attribute(); one; one = one.next_attribute())
        if (node.attribute(one.name()) != one) Fail(node, std::string(one.name()) + " comes twice.");
    for (const pugi::xml_node& child : node.children())
        CheckAttributes(child);
}

void XmlFile::Fail(const pugi::xml_node& node, const std::string& what) const {
    Fail(node.offset_debug(), "<" + std::string(node.name()) + ">: " + what);
}

void XmlFile::Fail(std::ptrdiff_t offset, const std::string& what) const {
    const auto end = _text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, std::ptrdiff_t(_text.size()));
    const auto line = 1 + std::count(_text.begin(), end, '\n');
    throw FormatException(_name + ":" + std::to_string(line) + ": " + what);
}

}
