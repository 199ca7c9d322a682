/*
 * Plays a pilot upgrade from the old score to the new one. RenderAsync shows the old state, runs
 * the opening timeline, and only then lets the score view go over to the new state, so the player
 * sees the change happen. The tap is unlocked last, and OnActionClick clears the stage and closes.
 */
#include "screens/rewards/pilot_upgrade_result_overlay.h"

#include "framework/haptic_service.h"
#include "framework/utils/async_extensions.h"
#include "framework/utils/game_object_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotUpgradeResultOverlay)

using Services::AudioTrackType;
using namespace Utils;

void PilotUpgradeResultOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &PilotUpgradeResultOverlay::OnActionClick);
}

Engine::Task<> PilotUpgradeResultOverlay::RenderAsync(Models::Shared<Models::PilotUpgradeResultContext> args) {
    _tapLayout->SetActive(false);
    _actionButton->SetInteractable(false);
    // The old values must be in place before the timeline starts, as RenderUpgradeAsync later
    // begins from the same state.
    co_await _metascoreLayout->RenderAsync(args->Before);
    Context().Haptic().Vibrate(Lumo::DefaultCollapseClip());
    _audioTrackService->Play(AudioTrackType::Congrats);
    _audioTrackService->Play(AudioTrackType::PilotLevelUpInitial);
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _renderPlayable);
    co_await _metascoreLayout->RenderUpgradeAsync(args->Before, args->After);
    co_await GameObjectExtensions::ShowBounceAsync(_tapLayout);
    GameObjectExtensions::LoopBounce(_tapLayout);
    _actionButton->SetInteractable(true);
}

Engine::Task<> PilotUpgradeResultOverlay::OnActionClick() {
    _actionButton->Object().SetActive(false);
    const Engine::Task<> score = GameObjectExtensions::HideBounceAsync(_metascoreLayout);
    const Engine::Task<> tap = GameObjectExtensions::HideBounceAsync(_tapLayout);
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _hidePlayable);
    // Both hidings were begun before the timeline, and the overlay closes after all three have
    // ended.
    co_await score;
    co_await tap;
    co_await CloseAsync();
}

}
