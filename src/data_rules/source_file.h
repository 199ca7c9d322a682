#pragma once

#include <filesystem>
#include <string>
#include <vector>

// What designers write under assets/params and assets/strings: JSON with // comments, in many small files.
namespace Tavren::Data {

// A piece of a source, as its text stands there.
struct SourceText {
    std::string Json;
    std::string Place;  // "assets/params/boxes/hub.json:12"
};

struct SourceMember {
    std::string Name;
    SourceText Value;
    std::vector<SourceText> Rows;  // the elements of a list
    bool IsList = false;
    bool IsObject = false;
};

// The members of the object that the file holds. Raises a format error that names file and line for a text that isn't
// one, and for a name that stands there twice.
std::vector<SourceMember> ReadSourceFile(const std::filesystem::path& file, const std::string& shownName);
// The same for a piece of a file.
std::vector<SourceMember> ReadSourceObject(const SourceText& object);

// All .json files below a folder, in the order of their names.
std::vector<std::filesystem::path> ListSourceFiles(const std::filesystem::path& folder);

}
