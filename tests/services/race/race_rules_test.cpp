/*
 * Feeds small handmade tables to the lookups that pick a rank, a scenario and a win streak, with
 * entries out of order, so that a lookup leaning on a sorted list would fail. The rivals' names
 * and the handling cards are checked as they come, with random generators of fixed seeds so that
 * each run draws alike. Every test builds what it needs, so they share no state and can run in any
 * order.
 */
#include "model/race_rules.h"

#include <gtest/gtest.h>

#include <limits>
#include <set>

#include "engine/core/random.h"
#include "model/values.h"
#include "race_engine/driving/default_cards_service.h"
#include "services/race/rivals_names.h"
#include "support/test_params.h"
#include "support/test_services.h"

namespace Tavren::Services {
namespace {

using namespace Models;

// The highest requirement reached wins, and of two equal ones the later: 150 cups pass both
// entries of 100 and get 4, not 3. With -1 nothing is reached and the last entry answers, while an
// empty list throws.
TEST(RaceRules, RankOfTheCups) {
    List<RaceRank> ranks;
    for (const auto& [cups, soft] : {std::pair(0, 1), {200, 2}, {100, 3}, {100, 4}})
        ranks.push_back(Share(RaceRank{.RequiredCups = cups, .BasePrizeSoft = soft}));
    for (const auto& [cups, soft] : {std::pair(0, 1), {99, 1}, {150, 4}, {200, 2}, {9999, 2}, {-1, 4}})
        EXPECT_EQ(RaceRules::FindRank(ranks, cups)->BasePrizeSoft, soft) << cups;
    EXPECT_THROW(RaceRules::FindRank({}, 0), Engine::InvalidOperationException);
}

TEST(RaceRules, ScenarioOfTheDifference) {
    const auto find = [](std::initializer_list<int> sums, float difference) {
        List<RaceScenario> scenarios;
        for (const int sum : sums)
            scenarios.push_back(Share(RaceScenario{.TrackMetaScoreDiff = sum}));
        return RaceRules::FindScenario(scenarios, difference)->TrackMetaScoreDiff;
    };
    // Not simply the nearest sum: 2.0 lies closer to 0 yet gets 8, while 1.5 still gets 0.
    for (const auto& [difference, sum] : {std::pair(1.5f, 0), {2.0f, 8}, {-3.0f, -8}, {-1.0f, -8}, {50.0f, 8}})
        EXPECT_EQ(find({8, -8, 0}, difference), sum) << difference;
    // Without a 0 in the list, both of these small differences get the last entry.
    EXPECT_EQ(find({4, 8}, 0.5f), 8);
    EXPECT_EQ(find({8, 4}, -0.5f), 4);
    // NaN compares false with every number, yet must still end in a scenario, here the 8 in the
    // middle.
    EXPECT_EQ(find({4, 8, 0}, std::numeric_limits<float>::quiet_NaN()), 8);
}

TEST(RaceRules, WinStreakOfTheCounter) {
    const List<WinStreak> streaks{Share(WinStreak{2, 1.5f}), Share(WinStreak{0, 1.0f}), Share(WinStreak{5, 2.0f})};
    for (const auto& [count, multiplier] : {std::pair(0, 1.0f), {3, 1.5f}, {7, 2.0f}})
        EXPECT_EQ(RaceRules::FindWinStreak(streaks, count)->FirstPlaceCupsMultiplier, multiplier) << count;
    // An event takes the entry for a count of 0, though it stands second in the list.
    EXPECT_EQ(RaceRules::FindEventWinStreak(streaks)->FirstPlaceCupsMultiplier, 1.0f);
    // One win does not reach the 2 asked for, so the answer is null, where a missing rank throws.
    EXPECT_FALSE(RaceRules::FindWinStreak({streaks[0]}, 1));
    EXPECT_FALSE(RaceRules::FindEventWinStreak({}));
}

TEST(RaceRules, AWarningNeedsMoreThanTheThreshold) {
    const TrackPool pool{.RequiredBaseMetaScore = 1000};
    BaseValuesWrapper values;
    values.LowMetaScoreThreshold = 100;
    // 1000 less 100 is 900, and a score exactly there gives no warning yet.
    EXPECT_FALSE(RaceRules::IsPilotTooWeak(900, pool, values));
    EXPECT_TRUE(RaceRules::IsPilotTooWeak(899, pool, values));
}

TEST(RivalsNames, FewRepeatAndNoneIsTooLong) {
    std::map<std::string_view, int> counts;
    for (const std::string_view name : RivalsNamesDatabase::All()) {
        ++counts[name];
        EXPECT_TRUE(name.size() >= 7 && name.size() <= 20) << name;
        EXPECT_EQ(name.find_first_of("<>"), std::string_view::npos) << name;  // they stand in rich text
    }
    EXPECT_EQ(RivalsNamesDatabase::All().size(), 519u);
    // 519 entries with 460 different names, none more than twice, mean that 59 names occur twice.
    EXPECT_EQ(counts.size(), 460u);
    for (const auto& [name, count] : counts)
        EXPECT_LE(count, 2) << name;  // or players would meet the same few all the time

    Engine::Random random(5);
    int numbered = 0;
    for (int i = 0; i < 10000; ++i)
        if (RivalsNamesDatabase::PickRandom(random, {}).starts_with("player")) ++numbered;
    EXPECT_NEAR(numbered, 1600, 200);
}

TEST(HandlingCards, SetOfTheFourBaseCards) {
    TestParamsService params(TestParams());
    DefaultCardsService cards(params);
    LocalCardsService local;
    EXPECT_EQ(cards.FindAsync(CardType::HiEnd).Result()->MaxSpeed, 0.3f);
    EXPECT_EQ(local.FindAsync(CardType::SurfaceSlow).Result()->MaxSpeed, -2.3f);
    for (ICardsService* service : {static_cast<ICardsService*>(&cards), static_cast<ICardsService*>(&local)}) {
        Engine::Random one(17);
        Engine::Random two(17);
        std::set<CardType> types;
        const Shared<CardSet> set = service->FetchSetAsync(6, one).Result();
        // Another first argument with the same seed must give the same cards in the same order,
        // and leave both generators at the same point.
        const Shared<CardSet> same = service->FetchSetAsync(1, two).Result();
        ASSERT_EQ(set->Cards().size(), 4u);
        for (std::size_t i = 0; i < 4; ++i) {
            types.insert(set->Cards()[i]->Type);
            EXPECT_EQ(set->Cards()[i], same->Cards()[i]);
        }
        EXPECT_EQ(types, (std::set{CardType::Base1, CardType::Base2, CardType::Base3, CardType::Base4}));
        EXPECT_EQ(one.Next(), two.Next());
    }
    // The service looks at the parameters when it is called, so swapping them after its
    // construction takes effect.
    params.Params = std::make_shared<const ParamsWrapper>(ParamsWrapper{.Cars = Share(CarsWrapper())});
    EXPECT_THROW(cards.FindAsync(CardType::HiEnd).Result(), Engine::InvalidOperationException);
}

}
}
