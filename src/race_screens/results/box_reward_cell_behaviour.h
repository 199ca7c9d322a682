#pragma once

#include "model/box_result.h"
#include "race_screens/results/base_reward_cell_behaviour.h"

namespace Tavren::Ui {

// What a race did for the box slots: a new box, a step towards one, or nothing, because all slots were full (null).
class BoxRewardCellBehaviour final : public BaseRewardCellBehaviour<Models::Shared<Models::BoxSocket>> {
public:
    void Render(Models::Shared<Models::BoxSocket> socket) override;
};

}
