#pragma once

#include "model/collectable.h"
#include "screens/parts/base_reward_cell_behaviour.h"

namespace Tavren::Ui {

// An amount of a currency; what is lost is red.
class CollectableRewardCellBehaviour final : public BaseRewardCellBehaviour<Models::Collectable> {
public:
    void Render(Models::Collectable reward) override;

private:
    Engine::Task<> RenderAsync(Models::Collectable reward);
};

}
