#pragma once

#include "engine/core/task.h"
#include "engine/scene/behaviour.h"
#include "engine/stage/particles.h"
#include "engine/ui/image.h"

namespace Tavren::Ui {

class DiceCellBase;

// The player on the dice board. Where it stands is the board's business.
class DicePilotView final : public Engine::Behaviour {
public:
    static constexpr float CellMoveDuration = 0.25f;
    static constexpr float CellBounceDelayOffset = 0.09f;  // a crossed tile gives way so long before the landing
    static constexpr float MoveJumpHeight = 50.0f;
    static constexpr float MoveScale = 1.2f;
    static constexpr float TransformationJumpAmount = 50.0f;
    static constexpr float TransformationDuration = 0.3f;

    void SetPosition(Engine::Vector3 position);
    Engine::Task<> MoveToAsync(Engine::Ref<DiceCellBase> cell, bool pressTile);
    Engine::Task<> FastMoveToAsync(Engine::Vector3 position, float duration);
    Engine::Task<> TransformToCar();
    Engine::Task<> TransformToPilot();
    void Hide();
    void Show();

private:
    FIELD(Engine::Image, _pilotImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Particles, _explosionFx);
    FIELD(Engine::SceneObject, _playerIndicatorObject);
};

}
