#include "race_screens/results/box_reward_cell_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxRewardCellBehaviour)

void BoxRewardCellBehaviour::Render(Models::Shared<Models::BoxSocket> socket) {
    BaseRewardCellBehaviour::Render(socket);
}

}
