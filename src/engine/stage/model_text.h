#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"

namespace pugi {
class xml_node;
}
namespace Engine {
class XmlFile;
}

// Reading the XML files of models and materials.
namespace Engine::Modelling {

// The attributes of one element. What nobody has asked for by the end is an error.
class Attributes {
public:
    Attributes(const XmlFile& file, const pugi::xml_node& node) : _file(file), _node(node) {}

    bool Has(const char* name);
    std::string Text(const char* name, std::string fallback = {});
    float Number(const char* name, float fallback);
    int Whole(const char* name, int fallback, int low, int high);
    bool Flag(const char* name, bool fallback);
    // One number stands for all three.
    Vector3 Vector(const char* name, Vector3 fallback);
    std::vector<float> Numbers(const char* name);
    // Groups of numbers between commas; each must have from low to high numbers. Missing ones stay as in the fallback.
    std::vector<Vector3> Points(const char* name, int low, int high, Vector3 fallback = {});
    // One of the given words.
    int Choice(const char* name, std::initializer_list<const char*> words, int fallback);
    void Require(const char* name);
    void Finish();
    [[noreturn]] void Fail(const std::string& what) const;

private:
    std::vector<float> Split(const char* name, std::string_view text);
    const XmlFile& _file;
    const pugi::xml_node& _node;
    std::set<std::string, std::less<>> _known;
};

// Below the folder of assets.
bool AssetExists(const std::string& path);
XmlFile ReadAsset(const std::string& path);

// "#RRGGBB[AA]", a name of assets/models/palette.xml, or one of the theme. False when there is none.
bool FindColor(std::string_view name, Color& color);

}
