/*
 * Reads the game's parameter document, writes it back and checks that nothing changes, then covers
 * what happens when groups are absent, incomplete or broken. The full document is a constant with
 * two gaps, which a helper fills with written records before each use. The tests after that need
 * no document and check prices, grades and wheel rewards on small values of their own.
 */
#include "model/params.h"

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/values.h"
#include "model/wheel.h"
#include "support/test_params.h"

namespace Tavren::Models {
namespace {

// Every group as it is written. Events, progress, dice and hunts have tests of their own for their rows.
constexpr std::string_view FullDocument =
    R"({"ads":{"placements":[{"name":"ad_rewarded_dice","enabled":true,"startsAfterSession":2}]},)"
    R"("boxes":{"boxes":[{"id":"silver","type":"silver","openTimeSeconds":60,"collectables":"soft:100:150","stepsPool":"rare"}],)"
    R"("pools":[{"id":"rare","isReward":false,"values":"+rare:2:4:0.25"}],"dynamics":[{"boxId":"silver","count":3}],)"
    R"("statics":[{"boxId":"silver","raceIndex":1}],"converts":[{"convertType":"epic","hardValue":1.5,)"
    R"("nonExistentHardValue":2.0,"maxAdConvertValue":9.0}]},)"
    R"("cars":{"base":%BASE%,"levels":[{"carId":"fox","level":1,"gradeType":"rare","mechanicsType":"accumulator","carType":0,)"
    R"("requiresCount":2,"levelUpSoftCost":50,"useCount":2,"useDistanceFactor":0.3,"chargeDistanceFactor":0.1,)"
    R"("accumulateSteps":[{"startsAt":0.1,"appendFactor":0.4}],"plainFactor":0.5,"offroadFactor":0.0,"icyFactor":0.25,)"
    R"("rainyFactor":0.0}],"cards":[{"type":"hi_end","maxSpeed":0.3,"acceleration":0.3,"steering":0.3,"friction":0.3}],)"
    R"("skins":[{"skinId":"default","gradeType":"common","hasColors":true}]},)"
    R"("events":{"events":[],"chains":[],"pools":[]},)"
    R"("races":{"ranks":[],"tracks":[{"indexedTrackId":"lakeDay:3","poolId":"first","trackLength":0.5,"startsAt":0.25,)"
    R"("useDynamicBalance":false,"plainSurfaces":[{"startsAt":0.0,"endsAt":1.0}],"offroadSurfaces":[],"icySurfaces":[],)"
    R"("rainySurfaces":[]}],"scenarios":[{"trackMetaScoreDiff":-8,"startPosition":0,"simpleScenario":[{"startPercent":0.5,)"
    R"("targetPlace":3}]}],"pools":[{"id":"first","cupsFactor":0.0,"requiredBaseMetaScore":40,"requiredCarLevel":1,)"
    R"("poolStrategy":"best_car2","targetPlace":2}],"winStreaks":[{"winStreakCount":2,"firstPlaceCupsMultiplier":1.5}]},)"
    R"("params":{"default":%VALUES%},)"
    R"("progress":{"ranks":[],"researches":[],"leagues":[]},)"
    R"("store":{"default":[{"productId":"gems","active":true,"contents":[{"type":"hard","value":"80"}],"tags":["shop"],)"
    R"("requirements":[{"type":"non_consumable","value":""}],"features":[{"type":"best_offer","value":""}]}]},)"
    R"("roulette":{"values":[{"index":0,"winRate":0.5,"values":"plain:3:0.5"}],"levels":[{"requiredCups":5,)"
    R"("timeToRefreshSeconds":60,"baseDumbbellsPrice":3,"doubleDumbbellsPrice":0,"tripleDumbbellsPrice":0}],)"
    R"("spins":[{"index":1,"result":"icy:2"}],"settings":{"ResultsCount":3,"SkipTimerPerTime":0,"SkipTimerMaxCount":0,)"
    R"("SkipTimerDefaultCount":0,"SkipTimerRefreshSeconds":0,"FreeSpinPerTime":0,"FreeSpinDefaultCount":0,)"
    R"("FreeSpinMaxCount":0,"FreeSpinRefreshSeconds":0}},)"
    R"("dice":{"values":[],"progress":[]},"hunts":{"values":[]},)"
    R"("daily":{"socket1":[{"value":"box:silver","profitFactor":0.2,"priceType":"hard","priceValue":5,"dropWeight":1,)"
    R"("minRequiredCups":0,"maxRequiredCups":100}],"socket2":[],"socket3":[],"socket4":[],"socket5":[],"socket6":[]},)"
    R"("wheel":{"values":[{"rewardValue":"+epic:3","winRate":1.0,"previewIndex":1,"minRequiredCups":100,)"
    R"("maxRequiredCups":0,"isLegendary":true}],"settings":{"AdditionalSpinCount":20}}})";

// Fills the two gaps with records written by the serializer, so their long lists of fields need
// not be repeated by hand. A few fields are set first, so that a text, some enums and a list of
// weights make the trip as well.
std::string Document() {
    const Base base{.CoreFactor = 50.0f,
                    .MetaScoreByLevel = {20, 40},
                    .DefaultPoolWeights = std::vector<PoolWeight>{{PoolStrategy::FullRandom, 3}}};
    BaseValuesWrapper values;
    values.BootstrapCarBaseId = "fox";
    values.AfterRaceAdsType = AfterRaceAdsType::Even;
    values.TutorialType = TutorialType::NoLoses;
    std::string document(FullDocument);
    // The 6 and the 8 are the lengths of the placeholders and must change with them. If a
    // placeholder were missing, find would return npos and replace would throw.
    document.replace(document.find("%BASE%"), 6, Engine::ToJson(base));
    document.replace(document.find("%VALUES%"), 8, Engine::ToJson(values));
    return document;
}

TEST(Params, EveryGroupIsReadAndWritten) {
    const std::string document = Document();
    const auto params = Engine::FromJson<ParamsWrapper>(document);
    // The comparison is by text, so the constant must keep the order of keys and the spelling of
    // numbers that the writer uses, such as 2.0 and not 2.
    EXPECT_EQ(Engine::ToJson(params), document);
    // Sends the same parameters through the builder, which fails here if it forgets to copy a
    // group or a field that the document fills.
    EXPECT_EQ(Engine::ToJson(*ParamsWrapper::Builder(params).Build()), document);
    EXPECT_EQ(params.Wheel->Values.at(0)->Reward->Count, 3);
    // The values group was produced by the writer itself, so the round trip would not notice a
    // wrong enum spelling; this looks for the expected one directly.
    EXPECT_NE(document.find(R"("TutorialType":"no_loses")"), std::string::npos);
}

TEST(Params, WhatTheDocumentLeavesOutIsAbsent) {
    // A key that the reader does not know, news, is passed over without an error, and a group that
    // is not mentioned stays null.
    const auto params = Engine::FromJson<ParamsWrapper>(R"({"params":{"default":{"TicketsMaxCount":5}},"news":[1]})");
    EXPECT_FALSE(params.Hunts);
    EXPECT_EQ(params.Values->Default->TicketsMaxCount, 5);
    EXPECT_EQ(params.Values->Default->BootstrapCarBaseId, "");
}

// An answer that is JSON but no game must not replace the last good parameters.
TEST(Params, AreCompleteWithTheSettingsOfEachGroup) {
    EXPECT_TRUE(TestParams()->IsComplete());
    EXPECT_FALSE(ParamsWrapper().IsComplete());
    // One group without its settings is enough to make the whole set incomplete, even though the
    // others are filled.
    EXPECT_FALSE(ParamsWrapper::Builder(TestParams()).Dices(Share(DicesWrapper())).Build()->IsComplete());
    EXPECT_FALSE(ParamsWrapper::Builder(TestParams()).Progress(Share(ProgressWrapper())).Build()->IsComplete());
}

// Each says where in the document it stands.
TEST(Params, BrokenRowsAreErrorsWithTheirPlace) {
    // Each input is paired with a part of the message it must cause. Rows count from 0, so in the
    // races case the empty first pool is accepted and the fault is found at pools[1]. A bad field
    // is named itself, while a bad compact text is reported by its row.
    const std::pair<const char*, const char*> cases[] = {
        {"", "not JSON"},
        {"[]", "an object"},
        {R"({"cars":{"levels":[{"level":"three"}]}})", "cars.levels[0].level"},
        {R"({"cars":{"levels":[{"level":99999999999}]}})", "cars.levels[0].level"},
        {R"({"cars":{"base":{"DefaultPoolWeights":"Fastest:3"}}})", "cars.base.DefaultPoolWeights"},
        {R"({"races":{"pools":[{},{"poolStrategy":"fastest"}]}})", "races.pools[1].poolStrategy"},
        {R"({"store":{"default":{"productId":"gems"}}})", "store.default"},
        {R"({"roulette":{"values":[{"values":"snow:1:1"}]}})", "roulette.values[0]"},
        {R"({"daily":{"socket3":[{"value":"silver"}]}})", "daily.socket3[0]"},
        {R"({"wheel":{"values":[{"rewardValue":"epic:99999999999"}]}})", "wheel.values[0]"},
        {R"({"wheel":{"values":[{"winRate":1}]}})", "wheel.values[0]"},
    };
    for (const auto& [json, place] : cases) {
        // EXPECT_THROW would hide the message, so the exception is caught by hand. Without the
        // ADD_FAILURE a document that was wrongly accepted would pass unnoticed.
        try {
            Engine::FromJson<ParamsWrapper>(json);
            ADD_FAILURE() << json << " was read";
        } catch (const Engine::FormatException& error) {
            EXPECT_NE(error.Message().find(place), std::string::npos) << error.Message();
        }
    }
}

TEST(Params, TimersAndSkillPointsArePriced) {
    const BaseValuesWrapper values{.HardSpeedUpPerSecond = 0.25f,
                                   .SurfaceRareCountFrom = 10,
                                   .SurfaceEpicCountFrom = 20,
                                   .SurfaceLegendaryCountFrom = 30};
    // 10 seconds cost 10 * 0.25 = 2.5, charged as 3, and 6 seconds cost 1.5, charged as 2. No time
    // left costs nothing.
    for (const auto& [seconds, price] : {std::pair(10.0, 3), {6.0, 2}, {0.0, 0}})
        EXPECT_EQ(ValuesExtensions::HardByDuration(values, Engine::Duration::FromSeconds(seconds)), price);
    // A grade begins one above its number: with 10 for Rare, a count of 10 is still Common and 11
    // is Rare. The same holds at 20 and 30.
    for (const auto& [count, grade] : {std::pair(10, GradeType::Common),
                                       {11, GradeType::Rare},
                                       {20, GradeType::Rare},
                                       {21, GradeType::Epic},
                                       {30, GradeType::Epic},
                                       {31, GradeType::Legendary}})
        EXPECT_EQ(ValuesExtensions::SurfaceGradeByCount(values, count), grade) << count;
}

TEST(Params, WheelRewards) {
    // Goes from the text to a reward, on to the event reward shown to the player, and then to
    // JSON, so one comparison covers both steps. A text that gives no reward ends early as none.
    const auto read = [](const std::string& text) {
        const Shared<WheelRewardValue> reward = WheelExtensions::TryGetReward(text);
        return reward ? Engine::ToJson(*WheelRewardValueExtensions::AsEventRewardForInfo(*reward)) : "none";
    };
    // Blanks around the colon are dropped. The card grade and the count of 0 are written even for
    // a box, where they carry no meaning of their own.
    EXPECT_EQ(read("box : event_box"), R"({"type":"box","card":"common","boxId":"event_box","count":0})");
    EXPECT_EQ(read("HARD:10"),
              R"({"type":"collectable","card":"common","collectables":{"type":"hard","amount":10},"count":0})");
    EXPECT_EQ(read("epic:3"), R"({"type":"card","card":"epic","count":3})");
    // The word box is matched in small letters only, though HARD above is accepted in capitals. An
    // unknown word or an amount that is no number gives no reward, and no exception either.
    for (const char* unknown : {"Box:event_box", "golden:2", "soft:many"})
        EXPECT_EQ(read(unknown), "none") << unknown;
    // No upper limit is given here, and the pool then stays open at 10000 cups. Where limits are
    // given they belong to the range: 100 and 200 are in, 99 and 201 are out.
    const WheelValuePool open{.MinRequiredCups = 100};
    const WheelValuePool bounded{.MinRequiredCups = 100, .MaxRequiredCups = 200};
    EXPECT_FALSE(WheelExtensions::Available(open, 99));
    EXPECT_TRUE(WheelExtensions::Available(open, 10000));
    EXPECT_TRUE(WheelExtensions::Available(bounded, 200));
    EXPECT_FALSE(WheelExtensions::Available(bounded, 201));
}

}
}
