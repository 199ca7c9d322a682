/*
 * Builds the dice board from the track and plays moves on it. OnInjectComplete copies one tile for
 * each track cell that has a place and links the cars to their side paths. RenderAsync then fills
 * the tiles from the player's record, and Move walks the pilot over the steps of a throw.
 * _allCells finds a tile by track index and _slots by place, both with handles to the same tile.
 * _currentCell and _seedIndex carry the shown state from call to call, so RenderAsync has to come
 * before the first Move.
 */
#include "screens/dice/dice_behaviour.h"

#include <set>

#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceBehaviour)

using namespace Models;

namespace {

constexpr int Faces = 6;  // of a die

}

// Goes through the places in order and gives the field an empty child where the track has no cell.
// Index and place are different numbers: a cell with index 3 and Slot 17 lands in _allCells[3] and
// _slots[17].
void DiceBehaviour::OnInjectComplete() {
    const DiceTrack& track = DiceTrack::Instance();
    _allCells.resize(track.Cells.size());
    _slots.resize(DiceTrack::Columns * DiceTrack::Rows);
    for (int slot = 0; slot < int(_slots.size()); ++slot) {
        const auto place = std::ranges::find(track.Cells, slot, &DiceTrack::Cell::Slot);
        if (place == track.Cells.end()) {
            Engine::SceneObject::CreateElement("empty", *_fieldTransform);
            continue;
        }
        const Engine::Ref<DiceCellBase> cell = CopyCell(int(place - track.Cells.begin()));
        cell->RenderHintListener().Subscribe(*this, [this](const auto& hint) { _onRenderHintSubject.Emit(hint); });
        if (auto* collectable = dynamic_cast<DiceCellCollectable*>(cell.Pointer()))
            collectable->RewardIndex = place->RewardIndex;
        // The main path goes up on the right side and down on the left one.
        if (auto* direction = dynamic_cast<DiceCellDirection*>(cell.Pointer()))
            direction->SetAhead(slot % DiceTrack::Columns == 0 ? 180.0f : 0.0f);
        _allCells[std::size_t(cell->CellIndex)] = _slots[std::size_t(slot)] = cell;
    }
    // A second pass, because a side path can name tiles that are copied later than the car itself.
    // The last cell of SubPath is left out: {7, 8, 9} gives the car 7 and 8. SubPath needs two
    // cells or more, as DiceCellCar reads the back of what remains.
    for (std::size_t i = 0; i < track.Cells.size(); ++i)
        if (auto* car = dynamic_cast<DiceCellCar*>(_allCells[i].Get())) {
            std::vector<Engine::Handle<DiceCellBase>> path;
            for (const int crossed : track.Cells[i].SubPath)
                path.push_back(_allCells[std::size_t(crossed)]);
            path.pop_back();
            car->SetSubPath(std::move(path));
        }
}

Engine::Ref<DiceCellBase> DiceBehaviour::CopyCell(int index) {
    // The return type is spelled out to give a reference; a deduced one would copy the template
    // field. Kinds without a case of their own get the main or the side tile, depending on whether
    // the index is below MainPathLength.
    const auto source = [&]() -> const Engine::TemplateField<DiceCellBase>& {
        switch (DiceTrack::Instance().Cells[std::size_t(index)].Kind) {
            case DiceCellKind::Finish:
                return _finishCell;
            case DiceCellKind::Flags:
                return _flagsCell;
            case DiceCellKind::Direction:
                return _directionCell;
            case DiceCellKind::Car:
                return _carCell;
            case DiceCellKind::PitStop:
                return _pitStopCell;
            default:
                return index < DiceTrack::MainPathLength ? _collectableCell : _sideCell;
        }
    };
    const Engine::Ref<DiceCellBase> cell = source().Copy(&*_fieldTransform);
    cell->CellIndex = index;
    return cell;
}

Engine::Task<> DiceBehaviour::RenderAsync() {
    co_await _diceProgressView->RenderAsync();
    const Shared<Properties> player = PlayerOf(Context().User());
    const DiceBoard board(ParamsOf(Context().Params())->Dices, *player);
    // Taken as it stands in the record now; OnFinishReachedAsync counts on from it for later
    // deals.
    _seedIndex = player->DiceSeedIndex;
    _currentCell = board.CurrentCell();
    for (const Engine::Handle<DiceCellBase>& cell : _allCells) {
        if (auto* collectable = dynamic_cast<DiceCellCollectable*>(cell.Get()))
            co_await collectable->RenderAsync(board.Rewards().at(std::size_t(collectable->RewardIndex)));
        else if (auto* flags = dynamic_cast<DiceCellFlags*>(cell.Get()))
            flags->SetCurrentValue(board.FlagsTileValue());
    }
    ShowNextAmounts(true);
    co_await RenderPilot();
}

// Only the tiles that the next throw can win say how much they pay.
void DiceBehaviour::ShowNextAmounts(bool atOnce) {
    const DiceBoard board(ParamsOf(Context().Params())->Dices, *PlayerOf(Context().User()));
    std::set<int> next;
    for (int number = 1; number <= Faces; ++number) {
        // Each number is tried on a fresh copy of the board, so all six throws start from the same
        // place.
        const int reached = DiceBoard(board).Move(number).Steps.back().Cell;
        const DiceTrack::Cell& cell = DiceTrack::Instance().Cells[std::size_t(reached)];
        next.insert(reached);
        // Stopping on a car also wins the tiles it drives over, without the last cell of the path,
        // just as in OnInjectComplete.
        if (cell.Kind == DiceCellKind::Car) next.insert(cell.SubPath.begin(), cell.SubPath.end() - 1);
    }
    for (const Engine::Handle<DiceCellBase>& cell : _allCells)
        if (auto* collectable = dynamic_cast<DiceCellCollectable*>(cell.Get()))
            collectable->SetAmountShown(next.contains(cell->CellIndex), atOnce);
}

Engine::Task<> DiceBehaviour::RenderPilot() {
    // Hidden for the frame of waiting, so the pilot is not seen at its old place. The tile is
    // looked up after the wait and may be gone by then.
    _pilotView->Hide();
    co_await Engine::WaitFrame();
    const Engine::Ref<DiceCellBase> cell = _allCells[std::size_t(_currentCell)].Get();
    if (!cell) co_return;
    cell->TilePressed(true);
    _pilotView->SetPosition(cell->Position());
    _pilotView->Show();
}

// The move is taken by value, so its steps live in the coroutine for as long as the animations
// take. For each step the saved rewards come first, then those won on the tile's own screen.
Engine::Task<List<DiceReward>> DiceBehaviour::Move(DiceMove move) {
    List<DiceReward> rewards;
    if (const auto& from = _allCells[std::size_t(_currentCell)]) from->OnPilotLeave();
    for (const DiceStep& step : move.Steps) {
        // Compared by address, not by cell, so that an equal cell earlier in the move does not
        // count as the last step.
        const bool isLast = &step == &move.Steps.back();
        const Engine::Ref<DiceCellBase> cell = _allCells[std::size_t(step.Cell)].Get();
        if (cell) {
            // Set before the finish is handled, because OnFinishReachedAsync leaves out the tile
            // at _currentCell.
            _currentCell = step.Cell;
            co_await _pilotView->MoveToAsync(cell, !isLast);
            if (step.IsFinish) co_await OnFinishReachedAsync();
        }
        List<DiceReward> won;
        if (cell && isLast) won = co_await cell->OnPilotStopAsync(&*_pilotView);
        for (const Engine::Handle<DiceCellBase>& one : _allCells)
            if (auto* flags = dynamic_cast<DiceCellFlags*>(one.Get())) flags->SetCurrentValue(step.FlagsTileValue);
        // Steps can hold several flag rewards: 3 and 2 are shown as one gain of 5. Those in won
        // are not counted here.
        int flags = 0;
        for (const Shared<DiceReward>& reward : step.Rewards)
            if (reward->Collectable && reward->Collectable->Type == CollectableType::Flags)
                flags += reward->Collectable->Amount;
        if (cell) co_await _diceProgressView->AddFlagRewardsAsync(flags, _pilotView->Object().Position());
        rewards.insert(rewards.end(), step.Rewards.begin(), step.Rewards.end());
        rewards.insert(rewards.end(), won.begin(), won.end());
    }
    // Taken from the move itself, since steps whose tile was gone did not update _currentCell. The
    // next Move releases the tile at this index.
    _currentCell = move.LastCell;
    if (const auto& last = _allCells[std::size_t(_currentCell)]) last->TilePressed(true);
    if (IsAlive()) ShowNextAmounts(false);
    co_return rewards;
}

// Everything but the tile under the pilot turns over, in a wave from corner to corner.
Engine::Task<> DiceBehaviour::OnFinishReachedAsync() {
    // The index is raised before dealing: after rendering with 4, the first finish deals with 5
    // and the next one with 6.
    const List<DiceReward> rewards = DiceBoard::Deal(*ParamsOf(Context().Params())->Dices, ++_seedIndex);
    // Row and column of a tile add up to its diagonal: diagonal 2 turns (0, 2), (1, 1) and (2, 0).
    // Rows end at the diagonal, so the column is not negative; columns beyond the board are
    // skipped.
    for (int diagonal = 0; diagonal < DiceTrack::Columns + DiceTrack::Rows - 1; ++diagonal) {
        for (int row = 0; row <= std::min(diagonal, DiceTrack::Rows - 1); ++row) {
            const int column = diagonal - row;
            if (column >= DiceTrack::Columns) continue;
            DiceCellBase* cell = _slots[std::size_t(row * DiceTrack::Columns + column)].Get();
            if (!cell || cell->CellIndex == _currentCell) continue;
            // Exchange calls OnReset itself, so each tile turns over once.
            if (auto* collectable = dynamic_cast<DiceCellCollectable*>(cell))
                collectable->Exchange(rewards.at(std::size_t(collectable->RewardIndex)));
            else
                cell->OnReset();
        }
        co_await Engine::GameDelay(RefreshCellsDelay);
    }
}

}
