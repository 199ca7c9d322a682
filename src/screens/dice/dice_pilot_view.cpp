/*
 * Animates the player's figure: a jump to a cell, a straight slide, and the change between pilot
 * and car. The animated methods return tasks that end with their tweens, and they share the
 * position, the two images and the indicator, so a caller should await one before starting the
 * next. TransformToCar and TransformToPilot belong together, since the second takes back the lift
 * of the first.
 */
#include "screens/dice/dice_pilot_view.h"

#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "screens/dice/dice_cells.h"

namespace Tavren::Ui {

BEHAVIOUR(DicePilotView)

using Engine::Ease;
using Engine::Tween;

void DicePilotView::SetPosition(Engine::Vector3 position) {
    Object().SetPosition(position);
    _explosionFx->Restart();
}

Engine::Task<> DicePilotView::MoveToAsync(Engine::Ref<DiceCellBase> cell, bool pressTile) {
    const Tween jump = Tween::Jump(*this, cell->Position(), MoveJumpHeight, 1, CellMoveDuration).Ease(Ease::InOutSine);
    const Tween pulse = Engine::Sequence(*this)
                            .Append(Tween::Scale(*this, MoveScale, CellMoveDuration / 2))
                            .Append(Tween::Scale(*this, 1.0f, CellMoveDuration / 2));
    _playerIndicatorObject->SetActive(false);
    // The tile gives way 0.25 - 0.09 = 0.16 seconds into the jump, while the figure is still in
    // the air.
    if (pressTile)
        Engine::After(CellMoveDuration - CellBounceDelayOffset, [cell = Engine::Handle<DiceCellBase>(*cell)] {
            // The cell may have gone while the timer ran, which the handle can tell and a plain
            // reference could not.
            if (cell) cell->PressTileAnimation(false, true);
        }).Until(*this);
    co_await jump.Finished();
    co_await pulse.Finished();
    _playerIndicatorObject->SetActive(true);
}

Engine::Task<> DicePilotView::FastMoveToAsync(Engine::Vector3 position, float duration) {
    // The picture looks to the right.
    const bool isToRight = position.X > Object().Position().X;
    // The car is mirrored by a negative X scale; a target straight above or below counts as left.
    _carImage->Object().SetLocalScale({isToRight ? 1.0f : -1.0f, 1.0f, 1.0f});
    return Tween::Move(*this, position, duration).Ease(Ease::Linear).Finished();
}

Engine::Task<> DicePilotView::TransformToCar() {
    _playerIndicatorObject->SetActive(false);
    // Relative to the present height, so a second call without TransformToPilot between would lift
    // the image further.
    co_await Tween::MoveLocal(_pilotImage, Engine::Axis::Y, TransformationJumpAmount, TransformationDuration)
        .Relative()
        .Ease(Ease::OutBack)
        .Finished();
    _explosionFx->Restart();
    _pilotImage->Object().SetActive(false);
    _carImage->Object().SetActive(true);
}

Engine::Task<> DicePilotView::TransformToPilot() {
    _explosionFx->Restart();
    _pilotImage->Object().SetActive(true);
    _carImage->Object().SetActive(false);
    co_await Tween::MoveLocal(_pilotImage, Engine::Axis::Y, -TransformationJumpAmount, TransformationDuration)
        .Relative()
        .Finished();
    _playerIndicatorObject->SetActive(true);
}

void DicePilotView::Hide() {
    // Hidden by colour, not by SetActive, so which of the two pictures is active stays as the
    // transformations left it.
    _pilotImage->SetColor({0.0f, 0.0f, 0.0f, 0.0f});
    _playerIndicatorObject->SetActive(false);
}

void DicePilotView::Show() {
    _pilotImage->SetColor(Engine::Color::White());
    _playerIndicatorObject->SetActive(true);
}

}
