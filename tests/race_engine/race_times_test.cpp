#include <gtest/gtest.h>

#include "model/progress.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/driving/car_path_finder.h"
#include "race_engine/tracks/track_elements.h"
#include "support/driven_race_report.h"

namespace {

constexpr int Groups = 5;  // which are raced side by side

class DrivenRaces : public testing::TestWithParam<int> {};

// From the grid to where the last car stands. The whole table comes from the benchmark DriveEveryLayout.
TEST_P(DrivenRaces, GoAsPlannedOnEveryLayout) {
    DrivenRaceReport report;
    const std::vector<std::string> layouts = DrivenRaceReport::RacedLayouts();
    for (std::size_t i = std::size_t(GetParam()); i < layouts.size(); i += Groups)
        report.DriveOn(layouts[i], 1, true);
    int asPlanned = 0;
    for (const DrivenRaceReport::Arrival& arrival : report.Arrivals()) {
        EXPECT_LT(std::fabs(arrival.Delay()), 1.0f) << arrival.Car.CarId << " on " << arrival.TrackId;
        asPlanned += arrival.Car.Place == arrival.Car.PlannedPlace;
    }
    // Cars are so close at the line that now and then one passes its neighbour.
    EXPECT_GT(asPlanned, int(report.Arrivals().size()) * 2 / 3);
}
INSTANTIATE_TEST_SUITE_P(Group, DrivenRaces, testing::Range(0, Groups));

TEST(NarrowRoads, MakeDriversLineUp) {
    for (const char* track : {"hayTrailDay", "pineHillsDay", "oliveGroveDay"}) {
        const auto& pools = DrivenRace::GameParams()->Races->Pools;
        const auto& pool = **std::ranges::find(pools, track, [](const auto& one) { return one->Id; });
        for (int index = 3; index < 7; ++index) {
            SCOPED_TRACE(track + std::to_string(index));
            // With a player who fits there, all six come together.
            DrivenRace race({.TrackId = track,
                             .CarLevel = pool.RequiredCarLevel,
                             .Skill = pool.AvgRequiredBaseMetaScore(),
                             .RaceIndex = index});
            race.Countdown();
            float aside = 0.0f;
            int passed = 0;
            while (int(race.Finishers().size()) < race.CarCount()) {
                race.World.Frames();
                for (const auto& car : race.Cars()) {
                    const Tumble::CarPathFinder& driver = *car->CarPathFinder;
                    if (!car->TrackElements().Attributes->Limits->IsNarrowAt(driver.Current_Percent())) continue;
                    aside = std::max(aside, std::fabs(driver.CarRoadXOffset()));
                    ++passed;
                }
            }
            EXPECT_GT(passed, 0);
            EXPECT_LT(aside, 0.5f);
        }
    }
}

}
