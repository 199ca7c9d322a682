#pragma once

#include <optional>

#include "model/race.h"

// Which rows of the parameters apply to a race.
namespace Tavren::Services::RaceRules {

// The row with the most required cups among those that the player reaches; the last one listed for a player below all.
Models::Shared<Models::RaceRank> FindRank(const Models::List<Models::RaceRank>& ranks, int cups);
// The scenario nearest below the difference of meta scores, for one surface; beyond the ends the outermost one.
Models::Shared<Models::RaceScenario> FindScenario(const Models::List<Models::RaceScenario>& scenarios,
                                                  float difference);
// Null when no row applies.
Models::Shared<Models::WinStreak> FindWinStreak(const Models::List<Models::WinStreak>& streaks, int winStreakCount);
Models::Shared<Models::WinStreak> FindEventWinStreak(const Models::List<Models::WinStreak>& streaks);

}
