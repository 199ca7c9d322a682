#pragma once

#include <functional>
#include <iosfwd>

#include "support/driven_race.h"

// How driven races compare with their plans.
class DrivenRaceReport {
public:
    // The ids of all tracks that are raced, and one of them for each layout.
    static std::vector<std::string> RacedTracks();
    static std::vector<std::string> RacedLayouts();

    // Races with the game's own cars and scenery, as players of that track would drive them. The player's car is
    // another one each time; after eight races one of each surface and mechanics has been there.
    void DriveOn(const std::string& trackId, int races, bool isBalanced);
    // Drives a race to its end, until the last car stands. Fails the test when somebody gets stuck, leaves the road or
    // is told a wrong place.
    void Drive(DrivenRace& race);

    // A row for each track and each mechanics: the same races with dynamic balance and without.
    static void Write(std::ostream& out, const DrivenRaceReport& balanced, const DrivenRaceReport& free);

    struct Arrival {
        std::string TrackId;
        DrivenCar Car;
        float Delay() const { return Car.Time - Car.PlannedTime; }  // seconds
    };
    const std::vector<Arrival>& Arrivals() const { return _arrivals; }

private:
    using Filter = std::function<bool(const Arrival&)>;
    std::string Summary(const Filter& isMeant) const;

    std::vector<Arrival> _arrivals;
    int _firstCar = 0;
};
