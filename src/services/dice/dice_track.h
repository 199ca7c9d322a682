#pragma once

#include <vector>

#include "engine/core/enum.h"

namespace Tavren::Models {

enum class DiceCellKind { Collectable, Finish, Flags, Direction, Car, PitStop };
ENUM_NAMES(DiceCellKind, Collectable, Finish, Flags, Direction, Car, PitStop)

// How the board is laid out. The main path runs once around its rim, against the clock; four side paths lie inside.
struct DiceTrack {
    static constexpr int Columns = 8;
    static constexpr int Rows = 10;
    static constexpr int MainPathLength = 32;

    struct Cell {
        DiceCellKind Kind = DiceCellKind::Collectable;
        int Slot = 0;          // its place on the board, row by row from the top left corner
        int RewardIndex = -1;  // its row in the table of rewards
        // From the first cell behind a direction or car to the one where it meets the main path again.
        std::vector<int> SubPath;
    };
    // The main path comes first, from the finish on.
    std::vector<Cell> Cells;

    static const DiceTrack& Instance();
};

}
