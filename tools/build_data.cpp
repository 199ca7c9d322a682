// Makes the documents that the game reads from what designers write, and checks them by the game's rules.
//
//   build_data assets
//
// assets/params/**.json   -> assets/settings/params-master.json, params-develop.json
// assets/strings/en/**.json -> assets/strings/strings-default.json

#include <algorithm>
#include <filesystem>
#include <iostream>

#include "data_rules/game_data.h"
#include "data_rules/rules.h"
#include "data_rules/strings.h"
#include "engine/core/error.h"
#include "engine/core/file.h"

int main(int count, char** arguments) {
    // Without an argument the folder is looked for in the working directory.
    const std::filesystem::path assets = count > 1 ? arguments[1] : "assets";
    try {
        const Tavren::Data::GameData data = Tavren::Data::ReadGameData(assets / "params");
        const Tavren::Data::GameTexts texts = Tavren::Data::ReadTexts(assets / "strings" / "en");
        // Problems of the data and of the texts are gathered in one list, so that a single run
        // tells all of them.
        std::vector<std::string> problems = Tavren::Data::CheckGameData(data);
        std::ranges::move(Tavren::Data::CheckTexts(texts, data), std::back_inserter(problems));
        for (const std::string& problem : problems)
            std::cerr << problem << '\n';
        // Must come before the first replacement: with a problem left, the documents of the last
        // good run stay as they are.
        if (!problems.empty()) return 1;
        // Both documents get the same content.
        for (const char* name : {"params-master.json", "params-develop.json"})
            Engine::ReplaceFile(assets / "settings" / name, data.Json);
        Engine::ReplaceFile(assets / "strings" / "strings-default.json", Tavren::Data::ToJson(texts));
        return 0;
    } catch (const Engine::Error& error) {
        std::cerr << error.Message() << '\n';
    }
    // Reached only after an error was caught, such as one thrown while reading.
    return 1;
}
