/*
 * Declares two reward cells that differ in the result type they give to the shared base template.
 * Both override Render and keep the awaiting part in a private RenderAsync; the amount text, the
 * icon and the assets service come from the base class.
 */
#pragma once

#include "model/box_result.h"
#include "screens/parts/base_reward_cell_behaviour.h"
#include "screens/parts/car_surface_view.h"

namespace Tavren::Services {
struct ICarService;
}

namespace Tavren::Ui {

// Cards of a car, in a list of rewards.
class CarRewardCellBehaviour final : public BaseRewardCellBehaviour<Models::Shared<Models::CarRewardResult>> {
public:
    // Defined in the .cpp, which includes car_service.h; ICarService is only declared here.
    CarRewardCellBehaviour();
    ~CarRewardCellBehaviour() override;
    void Render(Models::Shared<Models::CarRewardResult> reward) override;

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::CarRewardResult> reward);

    FIELD(Engine::SceneObject, _newBadge);
    FIELD(Engine::SceneObject, _upgradeArrowObject);
    FIELD(CarSurfaceView, _carSurfaceView);
    INJECT(Services::ICarService, _carService);
};

// Skill points, in a list of rewards.
class PilotMetaScoreRewardCellBehaviour final
    : public BaseRewardCellBehaviour<Models::Shared<Models::BoxSurfaceRewardResult>> {
public:
    void Render(Models::Shared<Models::BoxSurfaceRewardResult> reward) override;

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::BoxSurfaceRewardResult> reward);

    FIELD(Engine::Image, _shieldIcon);
};

}
