#pragma once

#include <filesystem>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// One XML file of assets/clips while it is read. Errors name the file and the line.
class MotionFile {
public:
    // assets/clips/PATH.xml
    struct Place {
        explicit Place(std::string_view path);
        std::string Name;  // as errors show it
        std::filesystem::path File;
    };

    MotionFile(std::string name, std::string text);
    static MotionFile Open(const Place& place);

    pugi::xml_node Top(const char* element) const;  // raises an error for any other
    const std::string& Name() const { return _name; }

    std::string Text(pugi::xml_node node, const char* attribute, const char* fallback = "") const;
    std::string Required(pugi::xml_node node, const char* attribute) const;
    float Number(pugi::xml_node node, const char* attribute, float fallback) const;
    // Everything else that the element has is a mistake.
    void Allow(pugi::xml_node node, std::initializer_list<std::string_view> attributes) const;
    [[noreturn]] void Fail(pugi::xml_node node, const std::string& what) const { Fail(node.offset_debug(), what); }

private:
    [[noreturn]] void Fail(std::ptrdiff_t offset, const std::string& what) const;

    std::string _name;
    std::string _text;
    pugi::xml_document _document;
};

}
