#pragma once

#include <iosfwd>
#include <map>

#include "support/driven_race.h"

// How driven races compare with their plans.
class DrivenRaceReport {
public:
    void Add(const DrivenRace& race);

    float PlacesAsPlanned() const { return float(_places) / float(_cars); }
    float PlayersAsPlanned() const { return float(_players) / float(_races); }
    float WinnersAsPlanned() const { return float(_winners) / float(_races); }
    float WorstDelay() const;  // seconds, early or late
    // A table with the median and the worst delay for each layout and each mechanics.
    void Write(std::ostream& out, const std::string& title) const;

    // One race on each layout for each of the cars. Fails the test when somebody gets stuck or leaves the road.
    static DrivenRaceReport OfEveryLayout(const std::vector<std::string>& cars, bool isBalanced);

private:
    int _races = 0;
    int _cars = 0;
    int _places = 0;
    int _players = 0;
    int _winners = 0;
    std::map<std::string, std::vector<float>> _delays;  // seconds later than planned
};
