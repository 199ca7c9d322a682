/*
 * Moves the time of the one playing state each frame and poses the object through a ClipBinding.
 * Begin makes or reuses the binding and sets the pose at once; Animate advances it and then makes
 * the clip's calls, which may themselves play or stop something.
 */
#include "engine/motion/animation_player.h"

#include "engine/core/error.h"
#include "engine/motion/clip_binding.h"
#include "engine/scene/world.h"

namespace Engine {

BEHAVIOUR(AnimationPlayer)

AnimationPlayer::AnimationPlayer() = default;
AnimationPlayer::~AnimationPlayer() = default;

void AnimationPlayer::State::SetTime(float time) {
    _time = Clamp(time, 0.0f, Length());
    _isAtStart = true;
}

void AnimationPlayer::TakeClips() {
    // Set before the loop, because AddClip comes back here.
    if (std::exchange(_hasTaken, true)) return;
    for (const ClipRef& clip : _clips.Get())
        AddClip(clip);
}

void AnimationPlayer::AddClip(ClipRef clip) {
    TakeClips();
    _states.push_back(std::make_unique<State>());
    _states.back()->_clip = std::move(clip);
}

int AnimationPlayer::ClipCount() {
    TakeClips();
    return int(_states.size());
}

AnimationPlayer::State& AnimationPlayer::Clip(std::string_view name) {
    TakeClips();
    for (const std::unique_ptr<State>& state : _states)
        if (state->Name() == name) return *state;
    throw KeyNotFoundException("The player of \"" + Object().Name() + "\" has no clip \"" + std::string(name) + "\".");
}

void AnimationPlayer::OnEnable() {
    Animated::OnEnable();
    if (_playOnEnable) Play();
}

void AnimationPlayer::Play() {
    TakeClips();
    if (!_states.empty()) Begin(*_states.front());
}

void AnimationPlayer::Play(std::string_view clip) {
    Begin(Clip(clip));
}

void AnimationPlayer::Begin(State& state) {
    if (_playing != &state) {
        Stop();
        // What other clips have left is withdrawn before the new one binds and poses.
        for (const std::unique_ptr<State>& other : _states)
            if (other.get() != &state && other->_binding) other->_binding->Withdraw();
        if (!state._binding || !state._binding->IsWhole())
            state._binding = std::make_shared<ClipBinding>(state._clip.Share(), Object());
    }
    ++_orders;
    _playing = &state;
    state._binding->Pose(state._time);
}

void AnimationPlayer::Stop() {
    ++_orders;
    if (State* state = std::exchange(_playing, nullptr)) state->SetTime(0.0f);
}

void AnimationPlayer::Animate() {
    if (!_playing) return;
    State& state = *_playing;
    const int orders = _orders;
    // Kept alive here, since a call of the clip can lead to a new binding in its place.
    const std::shared_ptr<ClipBinding> binding = state._binding;
    Playhead head{state._time, state._isAtStart};
    const ClipWrap wrap = state._clip->Wrap();
    const ClipStep step = binding->Advance(head, Time::Delta() * state._speed, wrap);
    // Stored before the calls, so that a SetTime in one of them isn't overwritten.
    state._time = head.Time;
    state._isAtStart = head.IsAtStart;
    binding->Call(step, wrap);
    // If a call has played or stopped something, the count differs, and the end of this step must
    // not undo that.
    if (step.IsAtEnd && orders == _orders) Stop();
}

}
