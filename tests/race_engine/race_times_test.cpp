#include <gtest/gtest.h>

#include "support/driven_race_report.h"

namespace {

// From the grid to where the last car stands. The whole table comes from the benchmark DriveEveryLayout.
TEST(DrivenRaces, GoAsPlannedOnEveryLayout) {
    const DrivenRaceReport report = DrivenRaceReport::OfEveryLayout(1, true);
    EXPECT_GT(report.PlacesAsPlanned(), 0.9f);
    EXPECT_GT(report.WinnersAsPlanned(), 0.9f);
    EXPECT_LT(report.WorstDelay(), 1.0f);
}

}
