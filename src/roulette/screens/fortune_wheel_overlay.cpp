#include "roulette/screens/fortune_wheel_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(FortuneWheelOverlay)

void FortuneWheelOverlay::OnInjectComplete() {
    _closeButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> FortuneWheelOverlay::RenderAsync(Models::Shared<Models::RaceRewardsContext>) {
    return {};
}

}
