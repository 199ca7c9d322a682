#pragma once

#include "model/box_result.h"
#include "screens/parts/base_reward_cell_behaviour.h"

namespace Tavren::Services {
struct IBoxesService;
}

namespace Tavren::Ui {

// What a race did for the box slots: a new box, a step towards one, or nothing, because all slots were full (null).
class BoxRewardCellBehaviour final : public BaseRewardCellBehaviour<Models::Shared<Models::BoxSocket>> {
public:
    void Render(Models::Shared<Models::BoxSocket> socket) override;

private:
    void RenderAlert();
    Engine::Task<> RenderInProgress();
    Engine::Task<> RenderComplete(Models::Shared<Models::Box> box);

    LIST_FIELD(Engine::SceneObject, _completedStepIndicators);
    FIELD(Engine::SceneObject, _stepsPanel);
    FIELD(Engine::SceneObject, _alertObject);
    VALUE(Engine::SpritePtr, _unknownBoxSprite);
    VALUE(Engine::SpritePtr, _slotsFullSprite);
    INJECT(Services::IBoxesService, _boxesService);
};

}
