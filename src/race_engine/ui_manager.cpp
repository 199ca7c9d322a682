/*
 * Runs a countdown and turns its ticks into sound and vibration. StartCountdown waits, then awaits
 * its own timer, whose ticks reach OnCountdownTick and whose end reaches OnCountdownCompleted;
 * that one tells the listeners before it starts the final sound.
 */
#include "race_engine/ui_manager.h"

#include "engine/core/error.h"
#include "engine/scene/world.h"
#include "framework/audio_track_service.h"
#include "framework/context.h"
#include "framework/haptic_service.h"
#include "race_engine/count_down_timer.h"

namespace Tumble {

BEHAVIOUR(UI_Manager)

using namespace Engine;
using Tavren::Services::AudioTrackType;

UI_Manager::UI_Manager() = default;
UI_Manager::~UI_Manager() = default;

Task<> UI_Manager::StartCountdown(int stepsCount) {
    co_await GameDelay(CountdownDelay);
    CountDownTimer timer(stepsCount, CountdownStepDuration);
    timer.OnTick().Subscribe(*this, &UI_Manager::OnCountdownTick);
    timer.OnCompleted().Subscribe(*this, &UI_Manager::OnCountdownCompleted);
    co_await timer.RunAsync();
}

void UI_Manager::OnCountdownTick(int secondsLeft) {
    // PlayCountdownAudioAsync throws above 3, so the earlier ticks of a longer countdown have no
    // sound.
    if (secondsLeft <= 3) Start(PlayCountdownAudioAsync(secondsLeft));
    if (UnsafeContext) UnsafeContext->Haptic().Vibrate(Lumo::DefaultCollapseClip());
}

void UI_Manager::OnCountdownCompleted() {
    _onCountDownFinished.Emit();
    Start(PlayCountdownAudioAsync(0));
}

Task<> UI_Manager::PlayCountdownAudioAsync(int secondsLeft) {
    if (secondsLeft < 0 || secondsLeft > 3) throw ArgumentOutOfRangeException("secondsLeft");
    if (!UnsafeContext || !UnsafeAudioTracksService) co_return;
    // The four tracks must have consecutive values with CountdownStart last: 0 picks
    // CountdownStart itself, 3 the track three values before it.
    const auto track = AudioTrackType(int(AudioTrackType::CountdownStart) - secondsLeft);
    const Lumo::AudioClipPtr clip = co_await UnsafeAudioTracksService->LoadClipAsync(track);
    co_await UnsafeContext->Audio().PlayAsync(clip, 1.0f);
}

// The labels are still to come.
void UI_Manager::UpdatePlayerInfo(int, float, float, float) {}
void UI_Manager::SetPlaceText(int, const std::string&) {}

}
