/*
 * Plays a timeline on its object by moving a playhead in unscaled time and passing it to a clip
 * binding. Play rewinds and shows the first pose at once; Animate then advances, stores the new
 * time and calls the actions passed on the way.
 */
#include "engine/motion/timeline_player.h"

#include "engine/motion/clip_binding.h"
#include "engine/scene/world.h"

namespace Engine {

BEHAVIOUR(TimelinePlayer)

TimelinePlayer::TimelinePlayer() = default;
TimelinePlayer::~TimelinePlayer() = default;

void TimelinePlayer::OnEnable() {
    Animated::OnEnable();
    if (_playOnEnable) Play();
}

void TimelinePlayer::OnDisable() {
    Stop();
    Animated::OnDisable();
}

void TimelinePlayer::Play(ClipRef timeline, TimelineWrap wrap) {
    _wrap = wrap;
    Play(std::move(timeline));
}

void TimelinePlayer::Play(ClipRef timeline) {
    _timeline = std::move(timeline);
    Play();
}

void TimelinePlayer::Play() {
    Stop();
    if (!_timeline.Get()) return;
    // The binding is kept for a replay of the same timeline while it is whole; otherwise it is
    // withdrawn and built anew.
    if (!_binding || _binding->Source() != _timeline.Get().Share() || !_binding->IsWhole()) {
        if (_binding) _binding->Withdraw();
        _binding = std::make_shared<ClipBinding>(_timeline.Get().Share(), Object());
    }
    _time = 0.0f;
    _isAtStart = true;
    _isPlaying = true;
    _binding->Pose(0.0f);
}

void TimelinePlayer::Stop() {
    // Play comes through here as well, so each new order changes the count.
    ++_orders;
    _isPlaying = false;
}

void TimelinePlayer::Animate() {
    if (!_isPlaying) return;
    const int orders = _orders;
    // A called action may play something else on this player and replace the member; this copy
    // keeps the binding alive until the call returns.
    const std::shared_ptr<ClipBinding> binding = _binding;
    const ClipWrap wrap = _wrap == TimelineWrap::Loop ? ClipWrap::Loop : ClipWrap::Once;
    Playhead head{_time, _isAtStart};
    const ClipStep step = binding->Advance(head, Time::UnscaledDelta(), wrap);
    _time = head.Time;
    _isAtStart = head.IsAtStart;
    binding->Call(step, wrap);
    // If an action gave a new order, the count differs and the newly started timeline isn't
    // stopped by the end of the old one.
    if (step.IsAtEnd && _wrap == TimelineWrap::Once && orders == _orders) Stop();
}

}
