/*
 * Checks how roulette values and results are read from compact texts, drawn by weight and stored.
 * ParseValues turns a text into surfaces with a count and a weight, and the pool test feeds such a
 * list to AsValue and tallies what is drawn. The last test sends an index through JSON in the
 * Document profile and back.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "engine/core/random.h"
#include "model/roulette.h"

namespace Tavren::Models {
namespace {

using namespace RouletteValuesExtensions;

TEST(RouletteRecords, CompactTexts) {
    EXPECT_EQ(ParseValues("plain:3:0.5, icy:5:.25"),
              (std::vector<RouletteValue>{{SurfaceType::Plain, 3, 0.5f}, {SurfaceType::Icy, 5, 0.25f}}));
    EXPECT_EQ(ParseValues("x plain:3:0.5 y"), (std::vector<RouletteValue>{{SurfaceType::Plain, 3, 0.5f}}));
    EXPECT_EQ(ParseResults("offroad:3"), (std::vector<RouletteResult>{{SurfaceType::OffRoad, 3}}));
    EXPECT_TRUE(ParseValues("").empty());
    // "any" is replaced while parsing by one of three surfaces, so a single try would prove
    // little.
    for (int i = 0; i < 50; ++i) {
        const SurfaceType any = ParseResults("any:1").at(0).Surface;
        EXPECT_TRUE(any == SurfaceType::Plain || any == SurfaceType::OffRoad || any == SurfaceType::Icy);
    }
    // An unknown or capitalized surface, a missing weight, a comma with no entry after it and a
    // count too large for an int each throw.
    for (const char* broken : {"Plain:3:0.5", "plain:3", "plain:3:0.5,", "snow:3:1", "plain:99999999999:1", ","})
        EXPECT_THROW(ParseValues(broken), Engine::Error) << broken;
    EXPECT_THROW(Engine::FromJson<RouletteWrapper>(R"({"spins":[{"result":"plain"}]})"), Engine::FormatException);
}

TEST(RouletteRecords, PoolGivesItsValuesByWeight) {
    const RouletteValuePool pool{.Index = 4, .Values = ParseValues("plain:1:1,icy:2:0,rainy:3:3")};
    Engine::Random random(1);
    int counts[4] = {};
    // The count of the drawn value is the index here, so the counts in the pool must stay below 4.
    for (int i = 0; i < 1000; ++i)
        ++counts[AsValue(pool, &random).Count];
    // The weights 1, 0 and 3 add up to 4, so the first value is due in 1000 / 4 = 250 draws.
    EXPECT_NEAR(counts[1], 250, 50);
    EXPECT_EQ(counts[2], 0);
    EXPECT_EQ(counts[1] + counts[3], 1000);
    EXPECT_THROW(AsValue({}), Engine::InvalidOperationException);
}

TEST(RouletteRecords, StoredStateKeepsItsTimes) {
    const Shared<RouletteIndex> first = RouletteIndex::Builder().Available(true).FreeSpinCount(2).Build();
    const auto loaded = Engine::FromJson<RouletteIndex>(Engine::ToJson(*first, Engine::JsonProfile::Document),
                                                        Engine::JsonProfile::Document);
    // Available was built as true but doesn't survive the round trip, unlike the spin count.
    EXPECT_FALSE(loaded.Available);
    EXPECT_EQ(loaded.FreeSpinCount, 2);
    EXPECT_GT(loaded.NextSpinAvailableAt, Engine::DateTime::Of(2020, 1, 1));  // the moment of loading
    const Shared<RouletteIndex> waiting =
        RouletteIndex::Builder(first).NextSpinAvailableAt(Engine::DateTime::Of(2031, 1, 2, 3, 4, 5)).Build();
    EXPECT_EQ(Engine::FromJson<RouletteIndex>(Engine::ToJson(*waiting, Engine::JsonProfile::Document),
                                              Engine::JsonProfile::Document)
                  .NextSpinAvailableAt,
              waiting->NextSpinAvailableAt);
}

}
}
