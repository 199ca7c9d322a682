#include <gmock/gmock.h>

#include "model/event.h"
#include "screens/research/research_road.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;
using namespace Tavren::Ui::ResearchRoad;

namespace {

Shared<League> MakeLeague(LeagueType type, int level, int cups, int cars = 0) {
    League league;
    league.Type = type;
    league.Level = level;
    league.Cups = cups;
    league.UnlocksCars.assign(std::size_t(cars), "fox");
    return Share(std::move(league));
}

Shared<Rank> MakeRank(int cups, const std::vector<ResearchType>& researches) {
    Rank rank;
    rank.Cups = cups;
    for (const ResearchType type : researches)
        rank.Researches.push_back(Share(Research{.Type = type}));
    return Share(std::move(rank));
}

Shared<Event> MakeEvent(int cups, bool hasTrigger = true) {
    Event event;
    event.Cups = cups;
    if (hasTrigger) event.Triggers.push_back({.Type = TriggerType::CupsValue});
    return Share(std::move(event));
}

TEST(Road, EveryStopHasItsPlace) {
    using enum ResearchType;
    Milestones stops;
    stops.Leagues = {MakeLeague(LeagueType::Wood, 1, 0, 5), MakeLeague(LeagueType::Wood, 2, 100),
                     MakeLeague(LeagueType::Champion, 1, 200)};
    stops.Ranks = {MakeRank(0, {Car}), MakeRank(20, {Track}), MakeRank(50, {Car, Track}), MakeRank(300, {Box, Car})};
    stops.Events = {MakeEvent(0), MakeEvent(10, false), MakeEvent(50)};
    Banner shop;
    shop.Cups = 50;
    stops.Banners = {Share(shop)};
    const std::vector<ResearchViewContext> road = ViewMap(stops);
    using enum ResearchRenderType;
    EXPECT_THAT(road, testing::ElementsAre(
                          ResearchViewContext{0, 2290, 0, League}, ResearchViewContext{20, 350, 2290, Rank},
                          ResearchViewContext{50, 700, 2640, Rank}, ResearchViewContext{50, 350, 3340, Event},
                          ResearchViewContext{50, 350, 3690, Banner}, ResearchViewContext{100, 350, 4040, League},
                          ResearchViewContext{200, 1550, 4390, League}, ResearchViewContext{300, 350, 5940, Rank}));
    EXPECT_EQ(Length(road), 6290 + 260);

    // The stretches touch, and the last one goes on as far as the road.
    EXPECT_THAT(NavMap(stops, road), testing::ElementsAre(ResearchNavigationContext{LeagueType::Wood, -2000, 4390},
                                                          ResearchNavigationContext{LeagueType::Champion, 4390, 8290}));

    const float bottom = 6550 - 2436;
    EXPECT_EQ(ScrollTarget(road, 0, 0), bottom);
    EXPECT_EQ(ScrollTarget(road, 20, 0.5f), bottom - 2290 - 175 + 800);
    EXPECT_EQ(ScrollTarget(road, 50, 0), bottom - 2640 + 800);
    EXPECT_EQ(ScrollTarget(road, 99, 0), ScrollTarget(road, 50, 0));  // nothing stands there
    EXPECT_EQ(ScrollTarget(road, 300, 1), 0);
}

}
