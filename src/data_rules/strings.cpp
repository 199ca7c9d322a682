/*
 * Reads the game's texts from their source files, joins them into one JSON object, and finds texts
 * that are missing or broken. ReadTexts keeps the place of each text, which CheckTexts needs for
 * its reports. There KeysOf builds the keys that the game data asks for, each with its row, so
 * that a missing text is reported at the row that wants it. FindKeysIn works apart from these and
 * gathers the keys written out in .cpp, .h and .xml files.
 */
#include "data_rules/strings.h"

#include <regex>

#include "data_rules/plans.h"
#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "model/event.h"
#include "model/product.h"
#include "model/race.h"

using namespace Tavren::Models;

namespace Tavren::Data {

namespace {

// Placeholders are numbers in braces; anything else would be shown as it stands.
bool HasBrokenPlaceholder(const std::string& text) {
    std::size_t at = 0;
    while ((at = text.find_first_of("{}", at)) != std::string::npos) {
        const std::size_t end = text.find('}', at);
        if (text[at] == '}' || end == std::string::npos) return true;
        // -1 stands in for what is no number, so one comparison turns down both {name} and {-1},
        // while {0} passes. The search then goes on behind the closing brace.
        if (Engine::ParseInteger(std::string_view(text).substr(at + 1, end - at - 1)).value_or(-1) < 0) return true;
        at = end + 1;
    }
    return false;
}

// With the row that asks for each.
std::vector<std::pair<std::string, const void*>> KeysOf(const GameData& data) {
    std::vector<std::pair<std::string, const void*>> keys;
    const ParamsWrapper& params = *data.Params;
    for (const Shared<CarLevel>& row : params.Cars->Levels)
        keys.emplace_back(row->Id, row.get());
    for (const Shared<Event>& event : params.Events->Events)
        for (const std::string& key :
             {EventExtensions::TitleKey(*event), EventExtensions::NotesKey(*event), EventExtensions::RulesKey(*event)})
            keys.emplace_back(key, event.get());
    for (const Shared<Track>& track : params.Races->Tracks)
        keys.emplace_back("track." + TrackExtensions::AsBaseTrackId(*track), track.get());
    for (const auto& product : params.Store->Products) {
        const std::string offer = Engine::ToLower(Engine::EnumText(ProductExtensions::OfferType(*product)));
        if (ProductExtensions::Has(*product, {TagType::Offer}))
            for (const char* end : {"_title", "_notes"})
                keys.emplace_back("offers_" + offer + end, product.get());
        // The second tag names the section: with the tags 'shop' and 'Keys' the key is
        // shop_keys_title. Offers are left out, as they have asked for their own title and notes
        // above.
        if (ProductExtensions::Has(*product, {TagType::Shop}) && !ProductExtensions::Has(*product, {TagType::Offer}))
            keys.emplace_back("shop_" + Engine::ToLower(product->Tags.at(1)) + "_title", product.get());
        if (ProductExtensions::AsSatchel(*product).Collectables.Empty() &&
            !ProductExtensions::Has(*product, {TagType::Offer}))
            keys.emplace_back(product->ProductId + ".title", product.get());
    }
    return keys;
}

}

GameTexts ReadTexts(const std::filesystem::path& folder) {
    GameTexts texts;
    for (const std::filesystem::path& file : ListSourceFiles(folder)) {
        // For a folder that ends in en, its file shop/hub.json is shown as
        // assets/strings/en/shop/hub.json, wherever the folder lies on the disk.
        const std::string shownName =
            "assets/strings/" + (folder.filename() / file.lexically_relative(folder)).generic_string();
        for (const SourceMember& member : ReadSourceFile(file, shownName)) {
            if (!member.Value.Json.starts_with('"'))
                throw Engine::FormatException(member.Value.Place + ": '" + member.Name + "' isn't a text.");
            std::vector<std::string> text;
            ReadRow(Engine::ValueTypeOf<std::vector<std::string>>(), &text, member.Value);
            // ReadSourceFile already refuses a name that stands twice in one file; this catches
            // one that two files share. try_emplace leaves the first entry as it is, so twin still
            // has the place to name.
            const auto [twin, isNew] = texts.try_emplace(member.Name, GameText{text.front(), member.Value.Place});
            if (!isNew)
                throw Engine::FormatException(member.Value.Place + ": '" + member.Name + "' stands at " +
                                              twin->second.Place + " already.");
        }
    }
    return texts;
}

std::string ToJson(const GameTexts& texts) {
    std::string json;
    // An empty json marks the first text, which opens the object; the later ones bring their comma
    // along, so none is left at the end.
    for (const auto& [key, text] : texts)
        json += (json.empty() ? "{\n" : ",\n") + Engine::ToJson(key) + ": " + Engine::ToJson(text.Text);
    return json + "\n}\n";
}

std::vector<std::string> CheckTexts(const GameTexts& texts, const GameData& data) {
    std::vector<std::string> problems;
    for (const auto& [key, text] : texts) {
        if (Engine::Trim(text.Text).empty()) problems.push_back(text.Place + ": '" + key + "' is empty.");
        if (HasBrokenPlaceholder(text.Text))
            problems.push_back(text.Place + ": '" + key + "' has something else than a number in braces.");
    }
    // The key reported last. Car levels that share an id and follow each other thus give one
    // report, at the first of them.
    std::string previous;
    for (const auto& [key, row] : KeysOf(data))
        if (!texts.contains(key) && key != previous) {
            problems.push_back(data.PlaceOf(row) + ": there is no text '" + key + "'.");
            previous = key;
        }
    return problems;
}

std::map<std::string, std::string> FindKeysIn(const std::filesystem::path& folder) {
    // Whole keys; those that the code puts together have a text of their own to fall back to.
    static const std::regex calls(R"re((?:GetString|Localized)\(\s*"([^"]+)"\s*[,)])re");
    // The blank in front keeps longer names, such as keywords, from matching.
    static const std::regex attributes(R"re(\swords="([^"]+)")re");
    std::map<std::string, std::string> keys;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string type = entry.path().extension().string();
        if (type != ".cpp" && type != ".h" && type != ".xml") continue;
        const std::string text = Engine::ReadFile(entry.path());
        // In code, a comma or a bracket must follow the key, so GetString("shop_" + id) isn't
        // taken for the key shop_.
        const std::regex& asks = type == ".xml" ? attributes : calls;
        // The iterator points into text, which has to outlive it. emplace keeps the file where a
        // key was met first.
        for (std::sregex_iterator key(text.begin(), text.end(), asks), end; key != end; ++key)
            keys.emplace((*key)[1], entry.path().lexically_relative(folder).generic_string());
    }
    return keys;
}

}
