/*
 * Closes the reward overlay on a click of its close button, subscribed once injection is complete.
 */
#include "garage/screens/car_reward_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(CarRewardOverlay)

void CarRewardOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> CarRewardOverlay::RenderAsync(Models::Shared<Models::CarRewardResult>) {
    return {};
}

}
