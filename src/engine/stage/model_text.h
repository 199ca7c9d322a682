#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"

namespace pugi {
class xml_node;
class xml_document;
}

// Reading the XML files of models and materials, with errors that name the file and the line.
namespace Engine::Modelling {

struct XmlFile {
    std::string Name;  // as errors show it
    std::string Text;

    void Parse(pugi::xml_document& document) const;
    int LineAt(std::ptrdiff_t offset) const;
    [[noreturn]] void Fail(std::ptrdiff_t offset, const std::string& what) const;
    [[noreturn]] void Fail(const pugi::xml_node& node, const std::string& what) const;
};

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

// The folder of assets: the running world's, or the one in the working folder for tools.
std::string AssetFolder();
bool AssetExists(const std::string& path);
XmlFile ReadAsset(const std::string& path);  // below the folder of assets

// "#RRGGBB[AA]", a name of assets/models/palette.xml, or one of the theme. False when there is none.
bool FindColor(std::string_view name, Color& color);

}
