/*
 * Shows how a race of an event ended: the player's place, the event's progress and the pilot's
 * victory or defeat. The race counts as won when its event result carries a reward; without a
 * result it counts as lost. The button stays off until the sequence has played, and the first
 * click then starts leaving, with an ad on the way and the Events tab as the goal.
 */
#include "screens/race/results/race_rewards_event_overlay.h"

#include "framework/utils/game_object_extensions.h"
#include "model/event.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceRewardsEventOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Task;
using Engine::Tween;

void RaceRewardsEventOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &RaceRewardsEventOverlay::OnActionClick);
    // A tap on the reward counts as one on the button, but not while that is off.
    _eventProgressReward->ClickListener().Subscribe(*this, [this] {
        if (_actionButton->IsUsable()) _actionButton->Click();
    });
}

Task<> RaceRewardsEventOverlay::RenderAsync(Shared<RaceRewardsContext> args) {
    const Shared<EventResult> result = args->Result->EventResult;
    const bool isWon = result && result->Reward;
    _actionButton->SetInteractable(false);
    _tapLayout->SetActive(false);
    _placesView->Render(RaceResultExtensions::AsPlayerPlace(*args->Result));
    _confettiLayout->SetActive(isWon);
    _shinePlaceLayout->SetActive(isWon);
    _pilotSunraysFx->SetActive(false);
    if (isWon) ShowBounce(_pilotSunraysFx);
    PlayAudioEffect();
    // Filled before EnterAsync turns the progress layout on. If either step fails, that is
    // reported and the sequence goes on.
    co_await TryAsync(_eventProgressReward->RenderAsync(result));
    co_await TryAsync(EnterAsync());
    _pilotViewBehaviour->Play(isWon ? CharacterState::Victory : CharacterState::Defeat);
    co_await TryAsync(_eventProgressReward->RenderResultAsync());
    co_await ShowBounceAsync(_tapLayout);
    LoopBounce(_tapLayout);
    _actionButton->SetInteractable(true);
}

Task<> RaceRewardsEventOverlay::EnterAsync() {
    _placeLayout->SetActive(false);
    _progressLayout->SetActive(true);
    _shineGroup->SetAlpha(0.0f);
    co_await Engine::WhenAll(
        {Tween::Fade(_shineGroup, 1.0f, EffectsDuration).Finished(), ShowBounceAsync(_placeLayout)});
}

Task<> RaceRewardsEventOverlay::Hide() {
    // The three leave together, and the shine fades after them.
    co_await Engine::WhenAll(
        {HideBounceAsync(_placeLayout), HideBounceAsync(_progressLayout), HideBounceAsync(_tapLayout)});
    co_await Tween::Fade(_shineGroup, 0.0f, EffectsDuration).Finished();
}

Task<> RaceRewardsEventOverlay::OnActionClick() {
    if (BeginLeaving()) co_await LeaveAsync({false, TabType::Events}, true);
}

}
