/*
 * Checks the dice board on the data in assets/params: the layout of the track, where throws lead,
 * what they pay and how a board is dealt. Most tests build a player at a chosen place, put a
 * DiceBoard over him, move it once and read the steps, index or rewards of that move. To throw
 * again from there, a test hands the returned index to a new player.
 */
#include <gmock/gmock.h>

#include "data_rules/game_data.h"
#include "model/params.h"
#include "model/properties.h"
#include "services/dice/dice_board.h"

using namespace Tavren::Models;
using testing::ElementsAre;

namespace {

struct DiceBoardTest : testing::Test {
    Shared<ParamsWrapper> Params = Tavren::Data::ReadGameData("assets/params").Params;
    const DicesWrapper& Dices = *Params->Dices;

    // Without a subPath the player stands on the main path. Later expectations follow from the
    // defaults here: the stand pays 9 flags, and seed 3 becomes 4 after a lap.
    static Shared<Properties> At(int pathIndex, std::optional<std::vector<int>> subPath = {}, int flags = 0,
                                 int seed = 3) {
        return Properties::Builder()
            .Collectables({{CollectableType::Flags, flags}})
            .DiceSeedIndex(seed)
            .DiceIndex(
                Share(DiceIndex{.CurrentPathIndex = pathIndex, .TotalFlagsTileValue = 9, .ActiveSubPath = subPath}))
            .Build();
    }
    // Where a throw from there leads.
    int Lead(const Shared<Properties>& player, int number) {
        return DiceBoard(Params->Dices, *player).Move(number).Steps.back().Cell;
    }
    static std::vector<std::string> Texts(const List<DiceReward>& rewards) {
        std::vector<std::string> texts;
        for (const Shared<DiceReward>& reward : rewards)
            texts.push_back(reward->BoxId ? *reward->BoxId
                                          : Engine::EnumText(reward->Collectable->Type) + " " +
                                                std::to_string(reward->Collectable->Amount));
        return texts;
    }
};

TEST_F(DiceBoardTest, EveryPathLeadsFromNeighbourToNeighbour) {
    const DiceTrack& track = DiceTrack::Instance();
    const auto areNeighbours = [&track](int a, int b) {
        const int from = track.Cells[std::size_t(a)].Slot;
        const int to = track.Cells[std::size_t(b)].Slot;
        // Slots count row by row, so the column and row distances must add up to one. That rules
        // out diagonals, and also the end of one row next to the start of the following one.
        return std::abs(from % DiceTrack::Columns - to % DiceTrack::Columns) +
                   std::abs(from / DiceTrack::Columns - to / DiceTrack::Columns) ==
               1;
    };
    std::set<int> slots;
    for (int cell = 0; cell < int(track.Cells.size()); ++cell) {
        slots.insert(track.Cells[std::size_t(cell)].Slot);
        if (cell < DiceTrack::MainPathLength) EXPECT_TRUE(areNeighbours(cell, (cell + 1) % DiceTrack::MainPathLength));
        // Starting from the branching cell checks the step into the side path as well.
        int last = cell;
        for (const int next : track.Cells[std::size_t(cell)].SubPath)
            EXPECT_TRUE(areNeighbours(std::exchange(last, next), next)) << cell;
    }
    // The set drops duplicates, so equal sizes mean that no two cells share a slot.
    EXPECT_EQ(slots.size(), track.Cells.size());
    EXPECT_EQ(std::ranges::count(track.Cells, DiceCellKind::Collectable, &DiceTrack::Cell::Kind),
              int(Dices.Values.size()));
}

TEST_F(DiceBoardTest, SidePathsLeadBackToTheMainPath) {
    EXPECT_EQ(Lead(At(0), 2), 2);
    // Behind a direction: six cells, then on behind the cell where they end.
    const DiceMove turned = DiceBoard(Params->Dices, *At(0)).Move(1);
    ASSERT_TRUE(turned.Index->ActiveSubPath);
    EXPECT_EQ(Lead(At(turned.Index->CurrentPathIndex, turned.Index->ActiveSubPath), 3), 34);
    // With a side path active, the index counts along that path and not along the main one: one
    // step from 6 reaches cell 2, not 7, and two steps from 7 reach cell 4.
    EXPECT_EQ(Lead(At(6, turned.Index->ActiveSubPath), 1), 2);
    EXPECT_EQ(Lead(At(7, turned.Index->ActiveSubPath), 2), 4);
    // The second car's lane ends right before the finish.
    const DiceMove driven = DiceBoard(Params->Dices, *At(19)).Move(1);
    const DiceMove home =
        DiceBoard(Params->Dices, *At(driven.Index->CurrentPathIndex, driven.Index->ActiveSubPath)).Move(2);
    EXPECT_EQ(home.Steps[0].Cell, 31);
    EXPECT_EQ(home.Steps[1].Cell, 0);
    EXPECT_TRUE(home.Steps[1].IsFinish);
}

TEST_F(DiceBoardTest, ACarPaysItsWholeLane) {
    const DiceBoard board(Params->Dices, *At(3));
    // The move is made on a copy, so that board keeps the dealt rewards for the comparison below.
    const List<DiceReward> rewards = DiceBoard(board).Move(1).Rewards();
    ASSERT_GE(rewards.size(), 6u);
    for (std::size_t i = 0; i < 6; ++i) {
        const int cell = DiceTrack::Instance().Cells[4].SubPath[i];
        const int reward = DiceTrack::Instance().Cells[std::size_t(cell)].RewardIndex;
        EXPECT_EQ(rewards[i]->Collectable, board.Rewards()[std::size_t(reward)]->Collectable);
        EXPECT_EQ(rewards[i]->SourceType, DiceRewardSourceType::SpecialCell);
    }
}

TEST_F(DiceBoardTest, FlagsBringWhatTheyReach) {
    // The finish gives 5 of them, on the way and at a stop; the stand all that it has. The keys come with the 52nd.
    for (const auto& [flags, hasKeys] : {std::pair(46, false), {47, true}, {51, true}, {52, false}}) {
        const DiceMove lap = DiceBoard(Params->Dices, *At(31, {}, flags)).Move(1);
        const std::vector<std::string> won = Texts(lap.Rewards());
        EXPECT_EQ(won, hasKeys ? (std::vector<std::string>{"Flags 5", "Keys 3"}) : std::vector<std::string>{"Flags 5"})
            << flags;
        EXPECT_EQ(lap.SeedIndex, 4);
    }
    // One step from 12 stops at the stand: its 9 flags make 59 + 9 = 68, enough for the box, and
    // its value drops back to the base. Two steps only pass it, and the value grows by the bonus.
    const DiceMove stand = DiceBoard(Params->Dices, *At(12, {}, 59)).Move(1);
    EXPECT_THAT(Texts(stand.Rewards()), ElementsAre("Flags 9", "eventBox"));
    EXPECT_EQ(stand.Index->TotalFlagsTileValue, Dices.Settings->FlagsTileBaseValue);
    EXPECT_EQ(DiceBoard(Params->Dices, *At(12)).Move(2).Index->TotalFlagsTileValue, 9 + Dices.Settings->FlagsTileBonus);
}

TEST_F(DiceBoardTest, OnlyTheFirstBoardHasTheNewPlayersKeys) {
    const auto isKey = [](const Shared<DiceReward>& reward) {
        return *reward->Collectable == Collectable{CollectableType::Keys, 1};
    };
    const List<DiceReward> first = DiceBoard::Deal(Dices, 0);
    EXPECT_TRUE(isKey(first[2]) && isKey(first[7]) && isKey(first[13]));
    const List<DiceReward> second = DiceBoard::Deal(Dices, 1);
    // Only all three places together would be wrong here; a single key may turn up in any of them
    // by chance.
    EXPECT_FALSE(isKey(second[2]) && isKey(second[7]) && isKey(second[13]));
    EXPECT_EQ(Texts(second), Texts(DiceBoard::Deal(Dices, 1)));
}

TEST_F(DiceBoardTest, ARecordOfAnotherTrackBeginsAtTheFinish) {
    // The main path ends at cell 31, so 32 is no place on it. An empty or foreign side path is
    // likewise answered with cell 0, not with an error.
    EXPECT_EQ(DiceBoard(Params->Dices, *At(32)).CurrentCell(), 0);
    EXPECT_EQ(DiceBoard(Params->Dices, *At(1, std::vector<int>{})).CurrentCell(), 0);
    EXPECT_EQ(DiceBoard(Params->Dices, *At(0, std::vector{40, 99, 3})).CurrentCell(), 0);
}

}
