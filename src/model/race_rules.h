#pragma once

#include <optional>

#include "model/race.h"

// Which rows of the parameters apply to a race.
namespace Tavren::Models::RaceRules {

// The row with the most required cups among those that the player reaches; the last one listed for a player below all.
Shared<RaceRank> FindRank(const List<RaceRank>& ranks, int cups);
// The scenario nearest below the difference of meta scores, for one surface; beyond the ends the outermost one.
Shared<RaceScenario> FindScenario(const List<RaceScenario>& scenarios, float difference);
// Null when no row applies.
Shared<WinStreak> FindWinStreak(const List<WinStreak>& streaks, int winStreakCount);
Shared<WinStreak> FindEventWinStreak(const List<WinStreak>& streaks);
// Whether the player is warned. The score is that of the skills he races with, ultra nitro included.
bool IsPilotTooWeak(int metaScore, const TrackPool& pool, const BaseValuesWrapper& values);

}
