#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "data_rules/source_file.h"
#include "model/params.h"

// The parameter document and where each of its rows was written down.
//
// assets/params has a folder for each group of the document. Its files hold members of the group: lists are joined in
// the order of the files' names, objects member by member. Some members are plans that stand for many rows: a car for
// all its levels, a stop of the research road for a rank with its researches. See assets/params/README.md.
namespace Tavren::Data {

// The members of one group, joined from all its files.
class GroupSource {
public:
    void Add(SourceMember member);
    // Takes a member out; empty without it.
    std::vector<SourceText> TakeRows(std::string_view name);
    void AddRow(std::string_view name, std::string json, std::string place);

    std::string ToJson() const;
    const std::vector<SourceMember>& Members() const { return _members; }

private:
    SourceMember* Find(std::string_view name);
    std::vector<SourceMember> _members;
};

struct GameData {
    Models::Shared<Models::ParamsWrapper> Params;
    std::string Json;
    std::map<const void*, std::string> Places;  // by the address of the row's record

    std::string PlaceOf(const void* row) const;
};

// Raises a format error that names the file, the line and the reason.
GameData ReadGameData(const std::filesystem::path& paramsFolder);
// For tests of single rules: a document without sources.
GameData AsGameData(Models::Shared<Models::ParamsWrapper> params);

}
