#pragma once

#include <optional>
#include <vector>

#include "model/dice.h"
#include "services/dice/dice_track.h"

namespace Tavren::Models {

// One cell further.
struct DiceStep {
    int Cell = 0;
    bool IsFinish = false;     // a lap is done, and the board turns over
    int FlagsTileValue = 0;    // of the flag stand from now on
    List<DiceReward> Rewards;  // of the cell, then what its flags bring
};

struct DiceMove {
    std::vector<DiceStep> Steps;
    int LastCell = 0;   // where the pilot stands afterwards; a car has taken it further
    int SeedIndex = 0;  // of the board as it lies then
    // Of the player's record afterwards; says nothing of the event and the throws.
    Shared<DiceIndex> Index;

    List<DiceReward> Rewards() const;  // everything, in its order
};

// The rules of the board, for a player as the record shows them. Nothing is saved or shown here.
class DiceBoard {
public:
    DiceBoard(Shared<DicesWrapper> dices, const Properties& player);

    int CurrentCell() const;
    int FlagsTileValue() const { return _flagsTileValue; }
    const List<DiceReward>& Rewards() const { return _rewards; }  // on the cells that pay

    DiceMove Move(int number);

    // What lies on a board of that number. The very first one has some keys.
    static List<DiceReward> Deal(const DicesWrapper& dices, int seedIndex);

private:
    bool Advance();
    List<DiceReward> Pass();
    List<DiceReward> Stop();
    void CollectFlags(List<DiceReward>& rewards);

    Shared<DicesWrapper> _dices;
    int _seedIndex;
    List<DiceReward> _rewards;
    int _flags;  // that the player has
    int _flagsTileValue;
    int _pathIndex = 0;
    std::optional<std::vector<int>> _subPath;
    int _pitStopRolls = 0;
};

}
