#pragma once

#include <iosfwd>
#include <map>

#include "support/driven_race.h"

// How driven races compare with their plans.
class DrivenRaceReport {
public:
    // Drives it to its end, until the last car stands. Fails the test when somebody gets stuck, leaves the road or is
    // told a wrong place.
    void Drive(DrivenRace& race);

    int RaceCount() const { return _races; }
    float PlacesAsPlanned() const { return float(_places) / float(_delays.size()); }
    float PlayersAsPlanned() const { return float(_players) / float(_races); }
    float WinnersAsPlanned() const { return float(_winners) / float(_races); }
    float WorstDelay() const;  // seconds, early or late
    // Tables with the median and the worst delay for each layout with each mechanics, and for each home surface.
    void Write(std::ostream& out, const std::string& title) const;

    // Races on every layout that is raced, with the game's own cars and scenery. The player's car is another one each
    // time, and after eight races on a layout one of each surface and mechanics has been there.
    static DrivenRaceReport OfEveryLayout(int racesOnEach, bool isBalanced);

private:
    struct Delay {
        std::string Layout;
        Tavren::Models::MechanicsType Mechanics;
        Tavren::Models::SurfaceType Home;
        float Seconds;  // later than planned
    };

    int _races = 0;
    int _places = 0;
    int _players = 0;
    int _winners = 0;
    std::vector<Delay> _delays;
};
