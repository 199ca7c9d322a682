/*
 * Plays a roll on the dice board: restores the position from the player record, walks cell by cell
 * and gathers the rewards. For a step, Move calls Advance, then Pass or, on the last one, Stop,
 * and then CollectFlags. The position is a pair: _pathIndex counts within _subPath while there is
 * one, and along the main path otherwise. Only this object changes, so the caller has to save the
 * index and seed of the returned move.
 */
#include "services/dice/dice_board.h"

#include <algorithm>

#include "engine/core/random.h"
#include "engine/core/text.h"
#include "model/properties.h"

namespace Tavren::Models {

namespace {

Shared<DiceReward> Special(CollectableType type, int amount) {
    return DiceReward::Builder()
        .SourceType(DiceRewardSourceType::SpecialCell)
        .Collectable(Collectable{type, amount})
        .Build();
}

// A record may come from a version with another track.
bool IsOnTrack(const DiceIndex& index) {
    // Tests for a negative value first, since the cast would turn it into a huge one.
    const auto isIn = [](int value, std::size_t size) { return value >= 0 && std::size_t(value) < size; };
    // A side path has to end on the main path, because Advance goes on from its last cell. An
    // empty one fails the first test below, so back() isn't reached on it.
    const std::size_t cells = DiceTrack::Instance().Cells.size();
    if (!index.ActiveSubPath) return isIn(index.CurrentPathIndex, DiceTrack::MainPathLength);
    return isIn(index.CurrentPathIndex, index.ActiveSubPath->size()) &&
           isIn(index.ActiveSubPath->back(), DiceTrack::MainPathLength) &&
           std::ranges::all_of(*index.ActiveSubPath, [&](int cell) { return isIn(cell, cells); });
}

}

List<DiceReward> DiceMove::Rewards() const {
    List<DiceReward> all;
    for (const DiceStep& step : Steps)
        all.insert(all.end(), step.Rewards.begin(), step.Rewards.end());
    return all;
}

// Deal reads _dices while the members are being set up, so _dices has to be declared before
// _rewards in the class.
DiceBoard::DiceBoard(Shared<DicesWrapper> dices, const Properties& player)
    : _dices(std::move(dices)),
      _seedIndex(player.DiceSeedIndex),
      _rewards(Deal(*_dices, player.DiceSeedIndex)),
      _flags(player.Collectables.Safe(CollectableType::Flags)),
      _flagsTileValue(_dices->Settings->FlagsTileBaseValue) {
    if (!player.DiceIndex) return;
    // Taken over even when the saved position isn't on the track, so the player loses the place
    // but not the grown value.
    _flagsTileValue = player.DiceIndex->TotalFlagsTileValue;
    if (!IsOnTrack(*player.DiceIndex)) return;
    _pathIndex = player.DiceIndex->CurrentPathIndex;
    _subPath = player.DiceIndex->ActiveSubPath;
}

// The same seed and params give the same rewards, so the record needs to keep only the seed. All
// cells draw from one generator in turn, so their order matters too.
List<DiceReward> DiceBoard::Deal(const DicesWrapper& dices, int seedIndex) {
    Engine::Random generator(seedIndex);
    List<DiceReward> rewards;
    for (const Shared<DiceCell>& cell : dices.Values)
        rewards.push_back(DiceCellExtensions::AsReward(*cell, generator));
    // Only seed 0 gets the fixed keys. A setting of "2, 5" puts one key at positions 2 and 5; a
    // piece that isn't a number is skipped, and a position outside the list makes at() throw.
    if (seedIndex != 0) return rewards;
    for (const std::string& piece : Engine::Split(dices.Settings->FirstGameKeysCells, ','))
        if (const auto cell = Engine::ParseInteger(Engine::Trim(piece)))
            rewards.at(std::size_t(*cell)) = DiceReward::Builder()
                                                 .SourceType(DiceRewardSourceType::Cell)
                                                 .Collectable(Collectable{CollectableType::Keys, 1})
                                                 .Build();
    return rewards;
}

int DiceBoard::CurrentCell() const {
    return _subPath ? (*_subPath)[std::size_t(_pathIndex)] : _pathIndex;
}

// A roll of 3 passes two cells and stops on the third. A number below 1 makes no steps and leaves
// the position as it was.
DiceMove DiceBoard::Move(int number) {
    DiceMove move;
    for (int i = 1; i <= number; ++i) {
        DiceStep& step = move.Steps.emplace_back();
        step.IsFinish = Advance();
        // Has to come before Pass or Stop, so that cells beyond the finish already pay from the
        // new deal.
        if (step.IsFinish) _rewards = Deal(*_dices, ++_seedIndex);
        // Read before Stop, which can move the position on a Car cell. LastCell is read after the
        // loop and may therefore differ from the last step's cell.
        step.Cell = CurrentCell();
        step.Rewards = i == number ? Stop() : Pass();
        CollectFlags(step.Rewards);
        step.FlagsTileValue = _flagsTileValue;
    }
    move.LastCell = CurrentCell();
    move.SeedIndex = _seedIndex;
    move.Index = DiceIndex::Builder()
                     .CurrentPathIndex(_pathIndex)
                     .TotalFlagsTileValue(_flagsTileValue)
                     .ActiveSubPath(_subPath)
                     .PitStopRolls(_pitStopRolls)
                     .Build();
    return move;
}

// True when that leads over the finish.
bool DiceBoard::Advance() {
    // On a side path 5, 40, 41, 12 the index runs from 0 to 3. The step after cell 12 makes it 4,
    // past the end, so the main path goes on at 13. Stepping off the end of the main path wraps to
    // 0, which is the finish.
    ++_pathIndex;
    if (_subPath) {
        if (std::size_t(_pathIndex) < _subPath->size()) return false;
        _pathIndex = _subPath->back() + 1;
        _subPath.reset();
    }
    _pathIndex %= DiceTrack::MainPathLength;
    return _pathIndex == 0;
}

// Passing a Flags cell pays nothing but raises what the next stop on one is worth.
List<DiceReward> DiceBoard::Pass() {
    switch (DiceTrack::Instance().Cells[std::size_t(CurrentCell())].Kind) {
        case DiceCellKind::Flags:
            _flagsTileValue += _dices->Settings->FlagsTileBonus;
            return {};
        case DiceCellKind::Finish:
            return {Special(CollectableType::Flags, _dices->Settings->FinishFlagsAmount)};
        default:
            return {};
    }
}

List<DiceReward> DiceBoard::Stop() {
    const std::vector<DiceTrack::Cell>& cells = DiceTrack::Instance().Cells;
    const int current = CurrentCell();
    const DiceTrack::Cell& cell = cells[std::size_t(current)];
    switch (cell.Kind) {
        case DiceCellKind::Collectable:
            return {_rewards.at(std::size_t(cell.RewardIndex))};
        case DiceCellKind::Flags:
            // Pays the grown value and sets it back to the base in one go: with a base of 10 and a
            // bonus of 5, a stop after two passes pays 20, and the next value is 10 again.
            return {
                Special(CollectableType::Flags, std::exchange(_flagsTileValue, _dices->Settings->FlagsTileBaseValue))};
        case DiceCellKind::Finish:
            return Pass();
        case DiceCellKind::Direction:
            // Puts the current cell in front, so that index 0 is where the player stands and the
            // next step enters the side path.
            _subPath = cell.SubPath;
            _subPath->insert(_subPath->begin(), current);
            _pathIndex = 0;
            return {};
        case DiceCellKind::Car: {
            List<DiceReward> rewards;
            // Pays the cells up to the last one, which only leads back to the main path. For 30,
            // 31, 32, 8 that is the rewards of 30, 31 and 32, relabelled as special.
            for (const int crossed : cell.SubPath)
                if (crossed != cell.SubPath.back())
                    rewards.push_back(
                        DiceReward::Builder(_rewards.at(std::size_t(cells[std::size_t(crossed)].RewardIndex)))
                            .SourceType(DiceRewardSourceType::SpecialCell)
                            .Build());
            // Keeps the last two cells, here 32 and 8, with the player on 32; the next step leads
            // to 8. The path has to hold at least two cells.
            _subPath = {cell.SubPath.end() - 2, cell.SubPath.end()};
            _pathIndex = 0;
            return rewards;
        }
        case DiceCellKind::PitStop:
            _pitStopRolls = _dices->Settings->PitStopRollsAmount;
            return {};  // its dice decide
    }
    return {};
}

// Adds what the flags among the rewards bring.
void DiceBoard::CollectFlags(List<DiceReward>& rewards) {
    // Pays the thresholds above the old count and up to the new one: from 8 to 12 flags, those at
    // 10 and 12 pay and one at 15 doesn't. Leaving out the old count keeps a threshold from paying
    // twice.
    const int before = _flags;
    for (const Shared<DiceReward>& reward : rewards)
        if (reward->Collectable && reward->Collectable->Type == CollectableType::Flags)
            _flags += reward->Collectable->Amount;
    // Sorts a copy, so the shared params keep their order while the rewards come out from the
    // lowest threshold up.
    List<DiceProgressReward> steps = _dices->Progress;
    std::ranges::stable_sort(steps, {}, &DiceProgressReward::Flags);
    for (const Shared<DiceProgressReward>& step : steps)
        if (step->Flags > before && step->Flags <= _flags && step->Reward) rewards.push_back(step->Reward);
}

}
