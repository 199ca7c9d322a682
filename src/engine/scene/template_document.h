#pragma once

#include <pugixml.hpp>
#include <string>

namespace Engine {

// One file as it was written.
struct TemplateDocument {
    std::string Name;
    std::string Text;
    pugi::xml_document Xml;

    // Raises a format error for a text that isn't XML.
    TemplateDocument(std::string name, std::string text);
    int LineAt(std::ptrdiff_t offset) const;
};

}
