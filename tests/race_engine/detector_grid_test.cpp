/*
 * Checks the 32-bit masks that describe the road, with cell 0 in the lowest bit and cells outside
 * 0 to 31 left out.
 */
#include "race_engine/driving/detector_grid.h"

#include <gtest/gtest.h>

namespace Tumble {
namespace {

using Grid = DetectorGrid;

TEST(DetectorGrid, RangesAreCutAtTheEdgesOfTheRoad) {
    EXPECT_EQ(Grid::Range(0, 31), 0xFFFFFFFFu);
    EXPECT_EQ(Grid::Range(-4, 1), 3u);
    EXPECT_EQ(Grid::Range(30, 40), 0xC0000000u);
    EXPECT_EQ(Grid::Range(5, 4), 0u);
    EXPECT_EQ(Grid::Cell(-1), 0u);
    EXPECT_EQ(Grid::Cell(32), 0u);
}

TEST(DetectorGrid, FindsTheNearestCellAndTheLowerOneOfTwo) {
    const std::uint32_t cells = Grid::Cell(3) | Grid::Cell(9) | Grid::Cell(31);
    // 6 is three cells from both 3 and 9, and 20 is eleven from both 9 and 31; the lower cell
    // wins.
    const std::pair<int, int> cases[] = {{0, 3}, {3, 3}, {6, 3}, {7, 9}, {20, 9}, {21, 31}, {31, 31}};
    for (const auto& [from, nearest] : cases)
        EXPECT_EQ(Grid::Nearest(cells, from), nearest) << from;
    EXPECT_EQ(Grid::Nearest(0, 12), -1);
}

}
}
