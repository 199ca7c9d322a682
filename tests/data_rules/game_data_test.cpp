#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "common/ln_extensions.h"
#include "data_rules/dead_end_check.h"
#include "data_rules/game_data.h"
#include "data_rules/rules.h"
#include "data_rules/strings.h"
#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/box.h"
#include "model/product.h"
#include "model/progress.h"
#include "platform/price_list.h"
#include "support/temporary_folder.h"

using namespace Tavren::Data;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// What the builder says about the game's own data with one thing changed.
std::vector<std::string> ProblemsWith(const std::string& file, const std::string& what, const std::string& by) {
    const Testing::TemporaryFolder folder;
    std::filesystem::copy("assets/params", folder.Path, std::filesystem::copy_options::recursive);
    const std::string text = Engine::ReadFile(folder.Path / file);
    if (text.find(what) == std::string::npos) return {"The test asks for a text that is gone: " + what};
    Engine::ReplaceFile(folder.Path / file, Engine::Replace(text, what, by));
    try {
        return CheckGameData(ReadGameData(folder.Path));
    } catch (const Engine::Error& error) {
        return {error.Message()};
    }
}

}

TEST(GameData, KeepsItsRules) {
    const GameData data = ReadGameData("assets/params");
    EXPECT_TRUE(data.Params->IsComplete());
    EXPECT_THAT(CheckGameData(data), IsEmpty());
    EXPECT_THAT(CheckTexts(ReadTexts("assets/strings/en"), data), IsEmpty());
}

TEST(GameData, BrokenRowsAreNamedWithTheirPlaceAndReason) {
    const struct {
        std::string File, What, By, Problem;
    } cases[] = {
        {"boxes/hub.json", "\"woodenBox\", \"count\"", "\"wodenBox\", \"count\"",
         "races give 'wodenBox', which is no box."},
        {"boxes/hub.json", "common:3:5:0.75", "common:3:5:0.7",
         "assets/params/boxes/hub.json:14: the pool 'commonCards' has rates"},
        {"boxes/hub.json", "{\"boxId\": \"epicBox\"", "{\"boxId\": \"legendaryBox\"",
         "the first league has no car for the pool 'legendaryCards' of 'legendaryBox'."},
        {"boxes/hub.json", "soft:40:70", "keys:40:70", "the box 'woodenBox' pays another currency"},
        {"cars/roster.json", "\"uses\": 5", "\"usages\": 5", "'usages' is none of id, grade, home"},
        {"cars/roster.json", "\"grade\": \"epic\"", "\"grade\": \"epical\"",
         "\"epical\" is not one of common, rare, epic, legendary"},
        {"progress/road.json", "car badger", "car bagder", "the research 'car.bagder' names no car."},
        {"progress/leagues.json", R"("bronze", "level": 1)", R"("bronze", "level": 2)", "exactly one with level 1"},
        {"progress/leagues.json", R"("diamond", "level": 1)", R"("diamond", "level": 4)", "no badge for level 4"},
        {"progress/leagues.json", "frog, duck", "frog, duck, tank",
         "boxes hold the car 'tank' before the road gives it."},
        {"races/circuits.json", ", \"off_road 40, plain 100\", \"plain 35, off_road 60, rainy 100\"", "",
         "the track 'greenValleyDay' has surfaces for fewer than four races."},
        {"boxes/prices.json", "\"maxAdConvertValue\": 48.0", "\"maxAdConvertValue\": 40.0",
         "an advertisement brings the bonus 'epicBonus' only in lower leagues."},
        {"races/circuits.json", "plain 45, off_road 75, plain 100", "plain 45, off_road 75, plain 99",
         "don't end at the finish."},
        {"races/difficulty.json", "\"carLevel\": 12,", "\"carLevel\": 14,", "no car has the level 14"},
        {"races/scenarios.json", "\"trackMetaScoreDiff\": -8", "\"trackMetaScoreDiff\": -16",
         "are for the same difference."},
        {"params/prices.json", "\"AdsSpeedUpSeconds\": 1800,", "", "'default' has no 'AdsSpeedUpSeconds'."},
        {"params/prices.json", "\"BaseAdsSoftValue\": 250,", "\"BaseAdsSoftValue\": 250, \"BootstrapSoftValue\": 1,",
         "already."},
        {"dice/board.json", "\"index\": 0, ", "\"index\": 0 ", "assets/params/dice/board.json:6: a comma or the end"},
        {"events/tutorial.json", "duck:4", "duk:4", "'duk:4' is neither car nor currency."},
        {"store/currencies.json", "\"rollback_hours\", \"value\": \"4\"", "\"rollback_hours\", \"value\": \"4h\"",
         "the product 'coinsFree' has the RollbackHours '4h', which can't be read."},
        {"races/prizes.json", "\"basePrizeDumbbells\": 9", "\"basePrizeDumbbells\": 10",
         "a new player must have exactly one spin after the first race"},
        {"params/unlocks.json", "\"GarageUnlockCupsCount\": 15", "\"GarageUnlockCupsCount\": 35",
         "this car comes before the garage opens"},
        {"daily/deals.json", "\"common:25\", \"profitFactor\": 0.1", "\"common:25\", \"profitFactor\": 0.2",
         "the discount is 10 %."},
        {"params/unlocks.json", "\"EventsUnlockCupsCount\": 180", "\"EventsUnlockCupsCount\": 205",
         "the first event begins on this track, before the events tab opens"},
        {"boxes/hub.json", "common:3:5:0.75", "common:3:50000000000:0.75",
         "assets/params/boxes/hub.json:14: '50000000000' is too large"},
        {"hunts/hunts.json", "\"KeysTargetCount\": 6", "\"KeysTargetCount\": 60000000000",
         "assets/params/hunts/hunts.json:20: KeysTargetCount: 60000000000 is not"},
        {"store/currencies.json", "0.56", "0.0.0001", "the product 'gems4' has the ProfitRate '0.0.0001', which can't"},
        {"roulette/roulette.json", "0.1875", "0.1876", "the chances don't sum to exactly 1."},
        {"roulette/roulette.json", "icy:4:1", "icy:3:3, icy:6:1", "a place has one value"},
        {"boxes/prices.json", "\"hardValue\": 30.0", "\"hardValue\": -30.0",
         "assets/params/boxes/prices.json:7: 'hardValue' is below 0: -30.0"},
        {"progress/road.json", "Soft 150", "Soft -150", "road.json:7: 'gives' is below 0: \"Soft -150\""},
        {"daily/deals.json", "keys:5", "keys:-5", "'value' is below 0: \"keys:-5\""},
        {"store/currencies.json", "\"hard_value\", \"value\": \"40\"", "\"hard_value\", \"value\": \"0\"",
         "the product 'coins1' has no price."},
        {"store/currencies.json", "\"soft\", \"value\": \"1000\"", "\"soft\", \"value\": \"0\"",
         "the product 'coins1' holds nothing of 'soft'."},
        {"store/supplies.json", "\"hard_value\", \"value\": \"270\"", "\"hard_value\", \"value\": \"200\"",
         "these keys bring back 52 % of their gems."},
        {"progress/leagues.json", "otter, spider", "otter", "the car 'spider' stands in no league"},
    };
    for (const auto& [file, what, by, problem] : cases)
        EXPECT_THAT(ProblemsWith(file, what, by), Contains(HasSubstr(problem))) << what << " -> " << by;
}

// No box offers a car that the road gives later.
TEST(GameData, CarsToChooseFromAreOwnedByEverybody) {
    const auto isRefused = [](const char* file, const char* what, const char* by) {
        const std::vector<std::string> problems = ProblemsWith(file, what, by);
        EXPECT_THAT(problems, testing::Each(HasSubstr("has a choice of cars, but "))) << what << " -> " << by;
        return !problems.empty();
    };
    const char* const choice = "common:8:11:1:choice";
    for (const char* other :
         {"rare:2:3:1:choice", "epic:1:2:1:choice", "legendary:1:1:1:choice", "pepper:8:11:1:choice",
          "+common:8:11:1:choice", "common:8:11:0.5:choice, rare:2:3:0.5:choice"})
        EXPECT_TRUE(isRefused("boxes/hub.json", choice, other)) << other;
    for (const char* other : {"common:5:5:1:choice", "common:8:11:0.5:choice, rare:2:3:0.5", "rare:2:3:1"})
        EXPECT_FALSE(isRefused("boxes/hub.json", choice, other)) << other;

    const char* const silver = "\"commonCards, rareCards, someSkill, silverBonus\"";
    EXPECT_TRUE(isRefused("boxes/hub.json", silver, "\"chosenCards, rareCards, someSkill, silverBonus\""));
    EXPECT_FALSE(isRefused("boxes/gifts.json", "commonCards, dailySurprise", "chosenCards, dailySurprise"));
    EXPECT_TRUE(isRefused("progress/road.json", "\"Soft 150\"", "\"box legendaryBox\""));
    EXPECT_FALSE(isRefused("progress/road.json", "\"SimpleDumbbell 30\"", "\"box legendaryBox\""));
    EXPECT_TRUE(isRefused("params/unlocks.json", "\"ShopUnlockCupsCount\": 95", "\"ShopUnlockCupsCount\": 18"));
}

// The rest is a matter for whoever makes the data: players had better get it than not.
TEST(GameData, OnlyDeadEndsAreRefused) {
    const DeadEndCheck check;
    const std::string good = ReadGameData("assets/params").Json;
    const auto objection = [&](std::string_view what, std::string_view by) {
        EXPECT_NE(good.find(what), std::string::npos) << what;
        return check.Objection(
            Engine::FromJson<std::shared_ptr<const Tavren::Models::ParamsWrapper>>(Engine::Replace(good, what, by)));
    };
    EXPECT_EQ(objection("{", "{"), "");
    EXPECT_EQ(objection("\"AdsSpeedUpSeconds\": 1800", "\"AdsSpeedUpSeconds\": 1801"), "");
    EXPECT_THAT(objection("secondMainGroup", "thirdMainGroup"), HasSubstr("the research road needs one"));
    EXPECT_THAT(objection("\"requiredCups\": 0", "\"requiredCups\": 1"), testing::Not(IsEmpty()));
}

// Whatever a server leaves out, the answer is judged and never ends the game.
TEST(GameData, MissingMembersAreSurvived) {
    const DeadEndCheck check;
    auto small = nlohmann::json::parse(ReadGameData("assets/params").Json);
    for (auto& group : small)
        for (auto& member : group)
            if (member.is_array() && member.size() > 4) member.erase(member.begin() + 4, member.end());
    const auto isRefused = [&](const nlohmann::json& document) {
        try {
            using Document = std::shared_ptr<const Tavren::Models::ParamsWrapper>;
            return !check.Objection(Engine::FromJson<Document>(document.dump())).empty();
        } catch (const Engine::Error&) {
            return true;
        }
    };
    for (const auto& [group, members] : small.items())
        for (const auto& [name, member] : members.items()) {
            nlohmann::json changed = small;
            changed[group].erase(name);
            EXPECT_TRUE(isRefused(changed)) << group << "." << name;
            changed[group][name] = nlohmann::json::array({nlohmann::json::object()});
            EXPECT_TRUE(isRefused(changed)) << group << "." << name;
        }
}

TEST(GameTexts, BrokenOnesAreNamedWithTheirPlace) {
    const Testing::TemporaryFolder folder;
    const GameData data = ReadGameData("assets/params");
    const auto problemsWith = [&](const std::string& text) -> std::vector<std::string> {
        Engine::ReplaceFile(folder.Path / "cars.json", "{\n\"odd\": \"" + text + "\"}");
        try {
            return CheckTexts(ReadTexts(folder.Path), data);
        } catch (const Engine::Error& error) {
            return {error.Message()};
        }
    };
    EXPECT_THAT(problemsWith("{0} of {12}"), testing::Not(Contains(HasSubstr("'odd'"))));
    EXPECT_THAT(problemsWith("{-1}"), Contains(HasSubstr("cars.json:2: 'odd' has something else than a number")));
    EXPECT_THAT(problemsWith("Caf\xe9"), Contains(HasSubstr("cars.json:2: The text is not JSON")));
}

TEST(GameTexts, CodeAndTemplatesAskOnlyForTextsThatExist) {
    const GameTexts texts = ReadTexts("assets/strings/en");
    for (const char* folder : {"src", "assets/templates"}) {
        const auto keys = FindKeysIn(folder);
        EXPECT_FALSE(keys.empty());
        for (const auto& [key, file] : keys)
            EXPECT_TRUE(texts.contains(key)) << file << " asks for the text '" << key << "'.";
    }
}

TEST(GameTexts, NameWhatPlayersOwnAndMeet) {
    struct TextsByKey final : Lumo::ILocalizationService {
        std::string GetString(std::string_view key, std::optional<std::string_view>) const override {
            const auto found = Texts.find(std::string(key));
            if (found == Texts.end()) ADD_FAILURE() << "There is no text '" << key << "'.";
            return found == Texts.end() ? "" : found->second.Text;
        }
        GameTexts Texts = ReadTexts("assets/strings/en");
    } texts;
    using namespace Tavren::Models;
    namespace Names = Tavren::Services::LnExtensions;
    const auto ask = [&texts](auto first, auto... names) {
        for (const auto& value : EnumNamesOf(first))
            try {
                (names(texts, decltype(first)(value.Value)), ...);
            } catch (const Engine::ArgumentOutOfRangeException&) {
                // A value without a name.
            }
    };
    ask(SurfaceType{}, Names::SurfaceTitle, Names::SurfaceBoostTitle);
    ask(LeagueType{}, Names::LeagueTitle);
    ask(BoxType{}, Names::BoxTitle, Names::BoxNotes);
    ask(BoxRewardType{}, Names::BoxRewardTitle);
    ask(GradeType{}, Names::GradeTitle);
    ask(CollectableType{}, Names::CollectableTitle, Names::CollectableNotes);
    ask(SpecialType{}, Names::SpecialTitle, Names::SpecialNotes);
}

TEST(PriceList, HasAPriceForWhatIsSoldForMoney) {
    const Platform::PriceList prices = Platform::ReadPriceList("assets/settings/prices.json");
    const GameData data = ReadGameData("assets/params");
    for (const auto& product : data.Params->Store->Products)
        for (const Lumo::Requirement& requirement : product->Requirements)
            if (requirement.Type == Lumo::RequirementType::Consumable ||
                requirement.Type == Lumo::RequirementType::NonConsumable)
                EXPECT_GT(prices.Find(product->ProductId, "US").Amount, 0.0) << product->ProductId;

    const Platform::ProductPrice price = prices.Find("gems2", "DE");
    EXPECT_EQ(price.Text, "4,99 \u20ac");
    EXPECT_EQ(price.Amount, 4.99);
    EXPECT_EQ(price.Currency, "EUR");
    EXPECT_EQ(prices.Find("gems2", "Atlantis").Text, "$4.99");
}
