/*
 * Shows a pilot's upgrade as a chain of awaited steps: the score before, the timeline with its
 * sounds, the change to the score after, then the tap hint. The action button is disabled while
 * the chain runs, and its click plays the way out and closes the overlay.
 */
#include "garage/screens/pilot_upgrade_result_overlay.h"

#include "engine/core/text.h"
#include "framework/audio_service.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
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
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(Engine::ToUpper(texts.GetString("level_up")) + "!");
    _tapToContinueText->SetText(texts.GetString("tap_to_continue"));
    _tapLayout->SetActive(false);
    // Stays off until the last step below, so that a tap can't start the hiding while this
    // sequence still runs.
    _actionButton->SetInteractable(false);
    co_await _metascoreLayout->RenderAsync(args->Before);
    // Not awaited, so the timeline doesn't wait for the clips to load.
    Engine::Start(PlayAudioEffect());
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _renderPlayable);
    co_await _metascoreLayout->RenderUpgradeAsync(args->Before, args->After);
    co_await GameObjectExtensions::ShowBounceAsync(_tapLayout);
    GameObjectExtensions::LoopBounce(_tapLayout);
    _actionButton->SetInteractable(true);
}

Engine::Task<> PilotUpgradeResultOverlay::PlayAudioEffect() {
    const Lumo::AudioClipPtr congrats = co_await _audioTrackService->LoadClipAsync(AudioTrackType::Congrats);
    const Lumo::AudioClipPtr levelUp = co_await _audioTrackService->LoadClipAsync(AudioTrackType::PilotLevelUpInitial);
    // Comes after both loads, so that the vibration and the sounds start together. A clip that is
    // null is skipped and the other still plays.
    Context().Haptic().Vibrate(Lumo::DefaultCollapseClip());
    for (const Lumo::AudioClipPtr& clip : {congrats, levelUp})
        if (clip) Context().Audio().Play(clip, 1.0f);
}

Engine::Task<> PilotUpgradeResultOverlay::OnActionClick() {
    // Gone before the first wait, so a second tap can't start the closing again.
    _actionButton->Object().SetActive(false);
    const Engine::Task<> score = GameObjectExtensions::HideBounceAsync(_metascoreLayout);
    const Engine::Task<> tap = GameObjectExtensions::HideBounceAsync(_tapLayout);
    co_await AsyncExtensions::PlayAsync(*_playableDirector, _hidePlayable);
    // The overlay closes only after the timeline and both hiding animations have ended, whichever
    // takes longest.
    co_await score;
    co_await tap;
    co_await CloseAsync();
}

}
