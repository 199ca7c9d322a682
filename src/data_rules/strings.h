#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "data_rules/game_data.h"

// The game's texts, from many files of one table.
namespace Tavren::Data {

struct GameText {
    std::string Text;
    std::string Place;
};
using GameTexts = std::map<std::string, GameText>;

// Raises a format error that names the place: for a key that stands in two files, and for what isn't a text.
GameTexts ReadTexts(const std::filesystem::path& folder);
std::string ToJson(const GameTexts& texts);

// Keys that the parameters ask for and that have no text; texts that are empty or have a broken placeholder.
std::vector<std::string> CheckTexts(const GameTexts& texts, const GameData& data);

// Keys that code or templates ask for by name, each with the file that does.
std::map<std::string, std::string> FindKeysIn(const std::filesystem::path& folder);

}
