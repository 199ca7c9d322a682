/*
 * Picks the rows of the race parameters that apply to a player: the rank by cups, the scenario by
 * strength and the multiplier by win streak. Most lookups take the highest row whose threshold has
 * been reached, scanning the whole table, so rows may come in any order. They differ in what
 * happens when no row qualifies: some fall back to another row, and the win streak gives null.
 */
#include "model/race_rules.h"

#include <algorithm>

#include "model/values.h"

namespace Tavren::Models::RaceRules {

namespace {

// Of equal ones the last listed.
template <class Record, class Accept, class Key>
Shared<Record> Highest(const List<Record>& rows, Accept accept, Key key) {
    Shared<Record> best;
    for (const Shared<Record>& row : rows)
        if (accept(*row) && (!best || std::invoke(key, *row) >= std::invoke(key, *best))) best = row;
    return best;
}

// Of equal ones the first listed.
template <class Record, class Key>
Shared<Record> Lowest(const List<Record>& rows, Key key) {
    // An empty list gives end(), which must not be dereferenced, hence the null below.
    const auto found =
        std::ranges::min_element(rows, {}, [key](const Shared<Record>& row) { return std::invoke(key, *row); });
    return found == rows.end() ? nullptr : *found;
}

}

Shared<RaceRank> FindRank(const List<RaceRank>& ranks, int cups) {
    if (ranks.empty()) throw Engine::InvalidOperationException("The parameters have no race ranks.");
    const Shared<RaceRank> rank =
        Highest(ranks, [cups](const RaceRank& row) { return row.RequiredCups <= cups; }, &RaceRank::RequiredCups);
    // With thresholds of 0, 100 and 300, 250 cups give the row for 100. If even the lowest
    // threshold is above the cups, the last listed row stands in, so the result doesn't depend on
    // a row for 0.
    return rank ? rank : ranks.back();
}

Shared<RaceScenario> FindScenario(const List<RaceScenario>& scenarios, float difference) {
    if (scenarios.empty()) throw Engine::InvalidOperationException("The parameters have no race scenarios.");
    // The table holds sums over four surfaces but is compared by average. Sums of -40, 0 and 40
    // count as -10, 0 and 10, so a difference of 7 picks the 0 row, and -12, below them all, falls
    // through to the -10 row.
    Shared<RaceScenario> scenario = Highest(
        scenarios, [difference](const RaceScenario& row) { return row.AvgTrackMetaScoreDiff() <= difference; },
        &RaceScenario::AvgTrackMetaScoreDiff);
    if (scenario) return scenario;
    if (difference < 0.0f) return Lowest(scenarios, &RaceScenario::AvgTrackMetaScoreDiff);
    return Highest(scenarios, [](const RaceScenario&) { return true; }, &RaceScenario::AvgTrackMetaScoreDiff);
}

Shared<WinStreak> FindWinStreak(const List<WinStreak>& streaks, int winStreakCount) {
    // Null when the streak is shorter than every row asks for; ResultCollectables then pays the
    // plain cups.
    return Highest(
        streaks, [winStreakCount](const WinStreak& row) { return row.WinStreakCount <= winStreakCount; },
        &WinStreak::WinStreakCount);
}

Shared<WinStreak> FindEventWinStreak(const List<WinStreak>& streaks) {
    // Takes no count: events use the row with the smallest requirement, whatever the player's
    // streak.
    return Lowest(streaks, &WinStreak::WinStreakCount);
}

bool IsPilotTooWeak(int metaScore, const TrackPool& pool, const BaseValuesWrapper& values) {
    // The gap must exceed the threshold. With 100 required and a threshold of 10, a score of 90
    // still passes and 89 is too weak.
    return pool.SumRequiredBaseMetaScore() - metaScore > values.LowMetaScoreThreshold;
}

}
