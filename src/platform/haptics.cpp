/*
 * Imitates a motor with a timer alone: Play ends the pattern before, marks the new one as playing
 * and schedules End, which tells the listeners.
 */
#include "platform/haptics.h"

#include "engine/scene/world.h"

namespace Platform {

namespace {
constexpr double EmphasisSeconds = 0.05;
constexpr double OtherSeconds = 0.2;  // of presets and authored clips
}

void SilentHaptics::PlayEmphasis(float, float) {
    Play(EmphasisSeconds);
}
void SilentHaptics::PlayConstant(float, float, float seconds) {
    Play(seconds);
}
void SilentHaptics::PlayPreset(int) {
    Play(OtherSeconds);
}
void SilentHaptics::PlayClip(const std::string&) {
    Play(OtherSeconds);
}

void SilentHaptics::Play(double seconds) {
    Stop();
    _isPlaying = true;
    // Without Initialize the pattern still ends through the timer, after 0 seconds, so its
    // listeners hear of it.
    _end = Engine::After(_isInitialized ? seconds : 0.0, [this] { End(); }, Engine::TimerClock::Unscaled);
}

void SilentHaptics::Stop() {
    _end.Clear();
    if (_isPlaying) End();
}

void SilentHaptics::End() {
    _isPlaying = false;
    _stopped.Emit();
}

void SilentHaptics::Release() {
    Stop();
    _isInitialized = false;
}

}
