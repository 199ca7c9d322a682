#pragma once

#include <pugixml.hpp>
#include <string>

namespace Engine {

// A text of XML, for readers whose errors name the file, the line and the element: "theme.xml:12: <style>: needs a
// name."
class XmlFile {
public:
    // Raises a format error for a text that isn't XML, also where an attribute comes twice in one element.
    XmlFile(std::string name, std::string text);

    const std::string& Name() const { return _name; }
    const std::string& Content() const { return _text; }
    pugi::xml_node Top() const { return _document.document_element(); }

    [[noreturn]] void Fail(const pugi::xml_node& node, const std::string& what) const;
    [[noreturn]] void Fail(std::ptrdiff_t offset, const std::string& what) const;  // without an element

private:
    void CheckAttributes(const pugi::xml_node& node) const;  // and those of its children

    std::string _name;
    std::string _text;
    pugi::xml_document _document;
};

}
