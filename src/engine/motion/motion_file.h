#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/xml_file.h"

namespace Engine {

// One file of assets/clips while it is read.
class MotionFile : public XmlFile {
public:
    // assets/clips/PATH.xml
    struct Place {
        explicit Place(std::string_view path);
        std::string Name;  // as errors show it
        std::filesystem::path File;
    };

    using XmlFile::XmlFile;
    static MotionFile Open(const Place& place);

    pugi::xml_node Top(const char* element) const;  // raises an error for any other

    std::string Text(pugi::xml_node node, const char* attribute, const char* fallback = "") const;
    std::string Required(pugi::xml_node node, const char* attribute) const;
    float Number(pugi::xml_node node, const char* attribute, float fallback) const;
    // Everything else that the element has is a mistake.
    void Allow(pugi::xml_node node, std::initializer_list<std::string_view> attributes) const;
};

}
