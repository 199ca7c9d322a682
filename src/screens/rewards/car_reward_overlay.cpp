/*
 * Shows the cards won for a car and closes on a tap. The grade is fetched before the overlay is
 * waited for, and the cards are rendered once it is shown.
 */
#include "screens/rewards/car_reward_overlay.h"

#include "engine/scene/world.h"
#include "screens/parts/waiting_screen.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarRewardOverlay)

CarRewardOverlay::CarRewardOverlay() = default;
CarRewardOverlay::~CarRewardOverlay() = default;

void CarRewardOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { return CloseAsync(); });
}

Engine::Task<> CarRewardOverlay::RenderAsync(Models::Shared<Models::CarRewardResult> args) {
    _gradeObjects->Show(co_await _carService->GradeAsync(args->Car));
    co_await ShownAsync(Object());
    _carRewardView->Render(args, false);
    // Whoever has tapped faster than the screen came must not miss what they got.
    _actionButton->Object().SetActive(false);
    // Unscaled time lets the button return even when game time is slowed or stopped. Until ties
    // the timer to this overlay, which the callback captures.
    Engine::After(
        TapDelay, [this] { _actionButton->Object().SetActive(true); }, Engine::TimerClock::Unscaled)
        .Until(*this);
    _audioTrackService->Play(Services::AudioTrackType::BoxResultCard);
}

}
