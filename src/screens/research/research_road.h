#pragma once

#include <vector>

#include "model/find_by.h"
#include "model/progress.h"

// Where everything stands on the research road. Heights and places are in the units of its content, from its lower end.
namespace Tavren::Ui {

// One cell.
struct ResearchViewContext {
    int Cups = 0;
    float Height = 0.0f;
    float PosY = 0.0f;
    Models::ResearchRenderType Type = Models::ResearchRenderType::None;

    bool operator==(const ResearchViewContext&) const = default;
};

// The stretch of one kind of league.
struct ResearchNavigationContext {
    Models::LeagueType Type = Models::LeagueType::Wood;
    float From = 0.0f;
    float To = 0.0f;

    bool operator==(const ResearchNavigationContext&) const = default;
};

namespace ResearchRoad {

inline constexpr int CarColumn = 4;  // cars in a row of those that a league unlocks
inline constexpr float ScreenHeight = 2436.0f;
inline constexpr float RankHeight = 350.0f;
inline constexpr float PaddingTop = 260.0f;
inline constexpr float ScrollOffset = 800.0f;  // of the player's place above the screen's lower edge
inline constexpr float LeagueInfoHeight = 750.0f;
inline constexpr float LeagueUnlockHeight = 170.0f;
inline constexpr float LeagueUnlockCarsHeight = 170.0f;
inline constexpr float LeagueUnlockCarsSpace = 30.0f;
inline constexpr float LeagueFirstHeight = 300.0f;
inline constexpr float LeagueLastHeight = 450.0f;
inline constexpr float LeagueOffset = 2000.0f;  // of the first and the last stretch beyond the road's ends

struct Milestones {
    Models::List<Models::League> Leagues;
    Models::List<Models::Rank> Ranks;
    Models::List<Models::Event> Events;
    Models::List<Models::Banner> Banners;
    Models::List<Models::Training> Trainings;
};

float ItemsHeight(const Models::Rank& rank);  // tracks have a row of their own
float UnlockHeight(std::size_t cars);
float LeagueHeight(const Models::League& league, const Models::Rank* innerRank);

// Null for none. The rank at a league's cups lies inside of its cell.
template <class T>
Models::Shared<T> FindByCups(const Models::List<T>& milestones, int cups) {
    return FindBy(milestones, &T::Cups, cups);
}
// The one that these cups have reached.
Models::Shared<Models::League> LeagueOf(const Models::List<Models::League>& leagues, int cups);

std::vector<ResearchViewContext> ViewMap(const Milestones& milestones);
std::vector<ResearchNavigationContext> NavMap(const Milestones& milestones,
                                              const std::vector<ResearchViewContext>& road);
float Length(const std::vector<ResearchViewContext>& road);  // of the whole content
// How far the content is moved to show that place. Without a cell at these cups, the last one below it counts.
float ScrollTarget(const std::vector<ResearchViewContext>& road, int cups, float progress);

}

}
