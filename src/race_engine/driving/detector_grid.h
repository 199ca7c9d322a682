#pragma once

#include <array>
#include <bit>
#include <cstdint>

namespace Tumble {

// The road across a car's way, cut into 32 cells from the left edge to the right one, and ten rows of what its driver
// has seen and decided there. One bit is one cell.
class DetectorGrid {
public:
    static constexpr int Width = 32;
    static constexpr int Last = Width - 1;

    enum Line {
        ForwardCar_0,                // covered by a slower car ahead
        ForwardCarProcess_1,         // free space that the car may take
        PathTarget_2,                // the best line
        Overtake_3,                  // where it would overtake
        OvertakeSide_4,              // the side it has decided for
        OvertakeLerped_5,            // the overtake cell, a cell a step at most
        BackCarCorrectedOvertake_6,  // where it goes
        ThisCar_7,
        BackwardCarProcess_8,  // blocked by a car behind
        BackwardCar_9,         // covered by a car behind
        LineCount
    };

    // The cells from..to, cut at the edges; none when they are in the wrong order.
    static constexpr std::uint32_t Range(int from, int to) {
        if (from < 0) from = 0;
        if (to > Last) to = Last;
        if (from > to) return 0;
        return (~0u >> (Last - to)) & (~0u << from);
    }
    static constexpr std::uint32_t Cell(int cell) { return Range(cell, cell); }
    // The nearest set cell, the lower one of two; -1 when none is set.
    static constexpr int Nearest(std::uint32_t cells, int cell) {
        const std::uint32_t below = cells & Range(0, cell);
        const std::uint32_t above = cells & Range(cell, Last);
        if (!below && !above) return -1;
        const int low = below ? Last - std::countl_zero(below) : -Width;
        const int high = above ? std::countr_zero(above) : 2 * Width;
        return cell - low <= high - cell ? low : high;
    }

    std::uint32_t& operator[](Line line) { return _lines[line]; }
    std::uint32_t operator[](Line line) const { return _lines[line]; }
    bool IsSet(Line line, int cell) const { return (_lines[line] & Cell(cell)) != 0; }

private:
    std::array<std::uint32_t, LineCount> _lines{};
};

}
