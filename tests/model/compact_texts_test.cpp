/*
 * Feeds short texts to the parsers of the model and compares what they read, written back in one
 * plain form. Each parser has a small function from text to text, so tables of cases can name the
 * function beside its input. One table holds texts that must be read, including odd ones that are
 * skipped or answered with none, and another holds texts that must throw. The last test checks
 * that reading a box does not tidy up the texts it is written back with.
 */
#include <gtest/gtest.h>

#include "engine/core/format.h"
#include "engine/core/json.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/hunt.h"

// The parameters write many small lists as one text.
namespace Tavren::Models {
namespace {

// An entry is a type, a minimum and a maximum. A missing or empty maximum repeats the minimum, so
// HARD:2 reads as 2..2, and neither letter case nor blanks matter.
std::string BoxText(const std::string& text) {
    std::string result;
    const Shared<Box> box = Box::Create("box", BoxType::Wooden, 0, text, "");
    for (const BoxCollectable& one : box->Collectables)
        result += Engine::Format("{0} {1}..{2};", one.Type, one.Min, one.Max);
    return result;
}

// An entry needs a type, two bounds and a rate; one that lacks a part, such as epic:1:3, is
// skipped without an error. A leading plus marks a card as new but is ignored for a surface such
// as icy. The word choice counts in small letters only.
std::string PoolText(const std::string& text) {
    std::string result;
    for (const BoxPoolValue& one : BoxStepsPool{.ValuesText = text}.Values()) {
        result += Engine::Format("{0} {1}..{2} {3:F2}", one.Type, one.Min, one.Max, one.Rate);
        if (one.Choice) result += " choice";
        if (one.CarValue) {
            result += one.CarValue->NonExistent ? " new " : " ";
            // A car value names either a grade or one car, so the id is read just when there is no
            // grade; car_x gives the id x.
            result += one.CarValue->GradeType ? Engine::EnumText(*one.CarValue->GradeType) : *one.CarValue->CarId;
        }
        result += ";";
    }
    return result;
}

std::string HuntText(const std::string& text) {
    std::string result;
    // The text is pasted into the JSON as it is, so a case must not contain quotation marks or
    // backslashes.
    const auto settings = Engine::FromJson<HuntSettings>(R"({"IdolsStepValues":")" + text + R"("})");
    for (const HuntStep& one : settings.IdolsSteps)
        result += Engine::Format("{0} {1}..{2};", one.Type, one.Min, one.Max);
    return result;
}

// Entries of the wrong shape are dropped one by one: in the third case a missing rate, a fraction
// as a bound and a negative bound all vanish, and the last entry remains with its rate of 3.
std::string DiceText(const std::string& text) {
    std::string result;
    for (const DiceCellValue& one : DiceCell{.ValuesText = text}.Values())
        result += Engine::Format("{0} {1}..{2} {3:F2};", one.CollectableType, one.Min, one.Max, one.Rate);
    return result;
}

// The word box must be in small letters: Box:epic_1 gives no reward at all. Further parts after
// the amount are ignored, as in keys:3:extra.
std::string FlagsText(const std::string& text) {
    const Shared<DiceReward> reward = DiceProgressReward::TryGetReward(text);
    if (!reward) return "none";
    return reward->BoxId ? "box " + *reward->BoxId : ToText(*reward->Collectable);
}

// A first word that is neither box nor a collectable is taken as a car id with a count, so fox:3
// is three of fox and not a mistake.
std::string ChainText(const std::string& text) {
    const Shared<EventReward> reward = ChainExtensions::TryGetReward(text);
    if (reward->BoxId) return "box " + *reward->BoxId;
    return reward->CarId ? Engine::Format("{0} x {1}", *reward->CarId, *reward->Count) : ToText(*reward->Collectable);
}

std::string StepText(const std::string& text) {
    // The reward is a fixed valid text, because a failure should come from the id alone.
    const Shared<Chain> step = Chain::Create({.IndexedId = text, .RewardValue = "soft:1"});
    return step->Id + " " + std::to_string(step->Index);
}

// Names are found inside the entry, so x1 BestCar3:4 still reads as BestCar3. An empty weight is
// 0, and a number can stand for the name: 3:2 gives FullRandom with 2.
std::string WeightsText(const std::string& text) {
    return ToText(ParsePoolWeights(text));
}

std::string RivalsText(const std::string& text) {
    const auto rank = Engine::FromJson<RankLevel>(R"({"unlocksRivals":")" + text + R"("})");
    if (!rank.UnlocksRivals) return "none";
    std::string result;
    for (const std::string& car : *rank.UnlocksRivals)
        result += car + ";";
    return result;
}

// Here the parts are split by dots. Whatever cannot be read gives an empty result instead of an
// exception, unlike most parsers above.
std::string ResearchText(const std::string& text) {
    const auto amount = UnlockableCollectable::TryParseValue({.Id = "r", .SubjectValue = text});
    return amount ? ToText(*amount) : "none";
}

TEST(CompactTexts, AreRead) {
    const struct {
        std::string (*Read)(const std::string&);
        const char* Text;
        const char* Expected;
    } cases[] = {
        {BoxText, "soft:100:150, HARD:2,soft:1:", "Soft 100..150;Hard 2..2;Soft 1..1;"},
        {BoxText, "", ""},
        {PoolText, "epic:1:3:0.5, +Epic:1:3:.5,icy:5:5:1", "Car 1..3 0.50 Epic;Car 1..3 0.50 new Epic;Icy 5..5 1.00;"},
        {PoolText, "surface:10:20:1.5:choice,surface:1:2:1:Choice",
         "AnySurface 10..20 1.50 choice;AnySurface 1..2 1.00;"},
        {PoolText, "any:5:5:1,none:0:0:2,+icy:1:2:1", "None 5..5 1.00;None 0..0 2.00;Icy 1..2 1.00;"},
        {PoolText, "epic:1:3,car2:1:1:1,car_x:1:2:1,", "Car 1..2 1.00 x;"},
        {HuntText, "Hill:3:5, sand:4,Snow:2:3", "Hill 3..5;Sand 4..4;Snow 2..3;"},
        {DiceText, "Soft:100:250:3.5,+keys:1:1:.5", "Soft 100..250 3.50;Keys 1..1 0.50;"},
        {DiceText, "Soft:5:5,Soft:5.5:6:1,Soft:-5:5:1,Soft:1:2:3.", "Soft 1..2 3.00;"},
        {FlagsText, "box: epic_1 ", "box epic_1"},
        {FlagsText, "Box:epic_1", "none"},
        {FlagsText, "keys:3:extra", "Keys=3"},
        {ChainText, "box:silver", "box silver"},
        {ChainText, " hard : 50", "Hard=50"},
        {ChainText, "fox:3", "fox x 3"},
        {StepText, "forestCup: 2 :x", "forestCup 2"},
        {WeightsText, "BestCar2:3, orderedrandom:7,LegacyWide:,x1 BestCar3:4,3:2",
         "BestCar2:3,OrderedRandom:7,LegacyWide:0,BestCar3:4,FullRandom:2"},
        {RivalsText, " a , b", "a;b;"},
        {RivalsText, "", "none"},
        {ResearchText, "soft.500", "Soft=500"},
        {ResearchText, "Hard.25.7", "Hard=25"},
        {ResearchText, "Soft", "none"},
        {ResearchText, "Gems.5", "none"},
        {ResearchText, "Soft.x", "none"},
    };
    for (const auto& [read, text, expected] : cases)
        EXPECT_EQ(read(text), expected) << text;
}

// The parsers differ in what they forgive. A trailing comma breaks a box, a hunt and a list of
// weights, but a pool accepts it. The number 99999999999 does not fit in 32 bits and must throw,
// not wrap round or be skipped like a misshapen entry.
TEST(CompactTexts, BrokenOnesAreErrors) {
    const struct {
        std::string (*Read)(const std::string&);
        const char* Text;
    } cases[] = {
        {BoxText, "soft:10,"},
        {BoxText, "gems:5"},
        {BoxText, "soft"},
        {BoxText, "soft:99999999999"},
        {PoolText, "epic:1:99999999999:1"},
        {HuntText, "Hill:3,"},
        {HuntText, "Moon:3"},
        {HuntText, "Hill:99999999999"},
        {DiceText, "Gems:1:2:1"},
        {DiceText, "Soft:1:99999999999:1"},
        {FlagsText, "Hard"},
        {FlagsText, "Hard:many"},
        {ChainText, "silver"},
        {ChainText, "fox:many"},
        {StepText, "forestCup"},
        {StepText, "forestCup:x"},
        {WeightsText, "LegacyWide"},
        {WeightsText, "best_car2:10"},
        {WeightsText, "FullRandom:5,"},
        {WeightsText, "BestCar2:99999999999"},
        {WeightsText, "256:1"},
    };
    // The common base class is expected, so a parser may choose its own kind of engine error.
    for (const auto& [read, text] : cases)
        EXPECT_THROW(read(text), Engine::Error) << text;
}

// A box in a player's slot keeps its texts as they came.
TEST(CompactTexts, AreWrittenBackUnchanged) {
    // The blanks, the small letters and the trailing colon are there on purpose: text rebuilt from
    // the parsed lists would lose them and fail the comparison below.
    const std::string box =
        R"({"id":"b","type":"epic","openTimeSeconds":60,"collectables":" Soft:1, hard:2:","stepsPool":"a , b"})";
    const auto read = Engine::FromJson<Box>(box);
    EXPECT_EQ(read.Steps, (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(Engine::ToJson(read), box);
}

}
}
