#pragma once

#include "screens/dice/dice_cells.h"
#include "screens/dice/dice_pilot_view.h"
#include "screens/dice/dice_progress_view.h"
#include "services/dice/dice_board.h"

namespace Tavren::Ui {

// The board of the dice game: its tiles, the pilot, and above them what flags bring. It shows moves that are saved.
class DiceBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float RefreshCellsDelay = 0.03f;  // from one diagonal to the next

    // As the player's record has it.
    Engine::Task<> RenderAsync();
    // Gives the rewards in their order, with those of the tiles' own screens. Goes on without pictures when the board
    // is gone.
    Engine::Task<Models::List<Models::DiceReward>> Move(Models::DiceMove move);
    Engine::Stream<Engine::Ref<BubbleHintView>>& RenderHintListener() { return _onRenderHintSubject; }

private:
    void OnInjectComplete() override;
    Engine::Ref<DiceCellBase> CopyCell(int index);
    Engine::Task<> RenderPilot();
    void ShowNextAmounts(bool atOnce);
    Engine::Task<> OnFinishReachedAsync();

    FIELD(DicePilotView, _pilotView);
    FIELD(DiceProgressView, _diceProgressView);
    FIELD(Engine::SceneObject, _fieldTransform);  // gets a child for each place of the board
    TEMPLATE_FIELD(DiceCellBase, _collectableCell);
    TEMPLATE_FIELD(DiceCellBase, _sideCell);  // on the side paths
    TEMPLATE_FIELD(DiceCellBase, _finishCell);
    TEMPLATE_FIELD(DiceCellBase, _flagsCell);
    TEMPLATE_FIELD(DiceCellBase, _directionCell);
    TEMPLATE_FIELD(DiceCellBase, _carCell);
    TEMPLATE_FIELD(DiceCellBase, _pitStopCell);

    std::vector<Engine::Handle<DiceCellBase>> _allCells;  // by their index
    std::vector<Engine::Handle<DiceCellBase>> _slots;     // by their place; some are empty
    int _currentCell = 0;
    int _seedIndex = 0;
    Engine::Subject<Engine::Ref<BubbleHintView>> _onRenderHintSubject;
};

}
