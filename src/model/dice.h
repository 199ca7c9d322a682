#pragma once

#include "model/collectable.h"
#include "model/record_builder.h"

namespace Engine {
class Random;
}

namespace Tavren::Models {

enum class DiceRewardType { Collectable, Box };
ENUM_NAMES(DiceRewardType, Collectable, Box)

enum class DiceRewardSourceType {
    Progress,    // the flags collected so far
    Cell,        // a cell of the reward table
    SpecialCell  // flags, finish, car and pit stop
};
ENUM_NAMES(DiceRewardSourceType, Progress, Cell, SpecialCell)

enum class DiceType { Simple, Magic };
ENUM_NAMES(DiceType, Simple, Magic)

// Where the dice board was opened from.
enum class DiceOpenSourceType { Event, Main, Hunt, Roulette, PowerHint };
ENUM_NAMES(DiceOpenSourceType, Event, Main, Hunt, Roulette, PowerHint)

struct DiceReward {
    DiceRewardType Type = DiceRewardType::Collectable;
    std::optional<Models::Collectable> Collectable;
    std::optional<std::string> BoxId;
    DiceRewardSourceType SourceType = DiceRewardSourceType::Progress;

    class Builder;
    static void Describe(Engine::Description<DiceReward>& type);
};
BUILDER(DiceReward, Type, Collectable, BoxId, SourceType)

// One thing that a cell may pay.
struct DiceCellValue {
    Models::CollectableType CollectableType = CollectableType::None;
    int Min = 0;
    int Max = 0;
    float Rate = 0.0f;  // weight within the cell

    bool operator==(const DiceCellValue&) const = default;
    // "Soft:100:250:3.5". Nothing for a text of another form; raises an error for an unknown type and for an amount
    // beyond 32 bits.
    static std::optional<DiceCellValue> TryParse(std::string_view text);
};

struct DiceCell {
    int Index = 0;
    std::string ValuesText;

    // Read anew each time, so that a broken option fails the roll and not the loading.
    std::vector<DiceCellValue> Values() const;
    static void Describe(Engine::Description<DiceCell>& type);
};

struct DiceProgressReward {
    int Flags = 0;              // that it takes
    std::string RewardText;     // "box:silver", "Hard:50"
    Shared<DiceReward> Reward;  // null when the text names nothing known

    // Raises a format error for a text without a colon and for an amount that is no whole number.
    static Shared<DiceReward> TryGetReward(std::string_view text);
    static void Describe(Engine::Description<DiceProgressReward>& type);
};

struct DiceSettingsWrapper {
    int FlagsTileBaseValue = 0;  // of the flags cell after it has paid
    int FlagsTileBonus = 0;      // that it gains whenever the pilot passes
    int FinishFlagsAmount = 0;
    int PitStopRollsAmount = 0;
    int DiceMaxCount = 0;  // of the timed refill
    int SingleDiceRefreshSeconds = 0;
    std::string FirstGameKeysCells;  // "3, 7": the cells that pay a key on a player's first board

    static void Describe(Engine::Description<DiceSettingsWrapper>& type);
};

struct DicesWrapper {
    List<DiceCell> Values;  // for each collectable cell, in the board's order
    List<DiceProgressReward> Progress;
    Shared<DiceSettingsWrapper> Settings;

    static void Describe(Engine::Description<DicesWrapper>& type);
};

// The player's board.
struct DiceIndex {
    std::string DiceSocketId;  // the event that it belongs to
    int CurrentPathIndex = 0;  // of the pilot, on its path
    int TotalFlagsTileValue = 0;
    int RollCount = 0;
    std::optional<std::vector<int>> ActiveSubPath;  // cells of the side path that the pilot is on
    int PitStopRolls = 0;                           // throws that he has left in the pit stop

    class Builder;
    static void Describe(Engine::Description<DiceIndex>& type);
};
BUILDER(DiceIndex, DiceSocketId, CurrentPathIndex, TotalFlagsTileValue, RollCount, ActiveSubPath, PitStopRolls)

struct DiceGameContext {
    DiceOpenSourceType SourceType = DiceOpenSourceType::Event;
};

struct DiceRewardsContext {
    List<DiceReward> Rewards;
};

// Two draws for each cell: which option, then how much.
namespace DiceCellExtensions {
DiceCellValue AsValue(const DiceCell& cell, Engine::Random& generator);
Shared<DiceReward> AsReward(const DiceCell& cell, Engine::Random& generator);
}

}
