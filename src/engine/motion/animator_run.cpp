/*
 * Plays a controller's states on one object and blends between them. Bind lists each value that
 * the clips move once, with what it was at rest. Advance first takes the ways whose conditions
 * hold, then moves the clip's time, writes the pose and makes the clip's calls last. Entering a
 * state notes the present values, and Pose goes from these to the new state's values while the
 * fade lasts. Once a state has come to rest, Advance writes nothing more until another entry.
 */
#include "engine/motion/animator_run.h"

#include <algorithm>

#include "engine/core/log.h"

namespace Engine {

AnimatorRun::AnimatorRun(std::shared_ptr<const AnimatorController> controller, SceneObject& root)
    : _controller(std::static_pointer_cast<const ControllerData>(std::move(controller))) {
    Bind(root);
    Restart();
}

void AnimatorRun::Bind(SceneObject& root) {
    for (const AnimatorState& state : _controller->States) {
        StateRun& run = _states.emplace_back();
        if (!state.Clip) continue;
        run.Binding = std::make_unique<ClipBinding>(state.Clip, root);
        for (const BoundTrack& track : run.Binding->Tracks()) {
            if (track.Value.IsText() || track.Value.IsGone()) continue;
            auto value = std::find_if(_values.begin(), _values.end(),
                                      [&track](const Value& other) { return other.Bound.IsSame(track.Value); });
            // Rest is read before this run has posed anything, and only once even if several
            // states share the value.
            if (value == _values.end())
                value = _values.insert(value, {.Bound = track.Value, .Rest = track.Value.Read()});
            value->Mask |= track.Source->Mask;
            // An index, since the list may still grow and move.
            run.Tracks.push_back({std::size_t(value - _values.begin()), track.Source});
        }
    }
}

void AnimatorRun::Restart() {
    _triggers.clear();
    _switches = _controller->Switches;
    Play(0, 0.0f);
}

void AnimatorRun::Play(int state, float normalizedTime) {
    // Enter sets the time back, so it comes first. With 0.5 and a clip of 2 s the pose is the one
    // at 1 s.
    Enter(state, 0.0f);
    const std::shared_ptr<const Clip>& clip = _controller->States[std::size_t(state)].Clip;
    if (clip) _head.Time = Clamp01(normalizedTime) * clip->Length();
    Pose();
}

void AnimatorRun::Withdraw() {
    for (Value& value : _values)
        if (value.Bound.IsAdded()) value.Bound.Write({}, value.Mask);
}

void AnimatorRun::Enter(int state, float fade) {
    // Read from the object and not from the last goal, so a fade that is broken off goes on from
    // what is seen.
    for (Value& value : _values)
        value.From = value.Bound.Read();
    _state = state;
    _head = {};
    _fade = 0.0f;
    _fadeTime = fade;
    _isAtEnd = false;
    _isResting = false;
}

void AnimatorRun::Advance(float seconds) {
    // A few ways may follow each other at once, such as a trigger that leads through an empty state.
    for (int i = 0; i < 4; ++i)
        if (!TakeWay(_controller->States[std::size_t(_state)].Ways, false) && !TakeWay(_controller->AnyWays, true))
            break;
    // Only after the ways, or a trigger could never wake a resting state.
    if (_isResting) return;
    _fade += seconds;
    const AnimatorState& state = _controller->States[std::size_t(_state)];
    const StateRun& run = _states[std::size_t(_state)];
    if (!run.Binding) {
        Pose();
        _isAtEnd = _isResting = _fade >= _fadeTime;
        return;
    }
    const ClipWrap wrap = state.Clip->Wrap();
    const ClipStep step = run.Binding->Move(_head, seconds * state.Speed, wrap);
    // Stays true once reached: a looping clip counts as ended after its first round.
    _isAtEnd = _isAtEnd || step.IsAtEnd || step.Rounds > 0;
    _isResting = _fade >= _fadeTime && (step.IsAtEnd || state.Speed == 0.0f);
    Pose();
    run.Binding->Call(step, wrap);
}

void AnimatorRun::Pose() {
    const StateRun& run = _states[std::size_t(_state)];
    // A fade time of 0 never gets to the division. At 0.25 s of 0.5 s the share is 0.5, and a
    // value going from 10 to 20 stands at 15.
    const float share = _fade >= _fadeTime ? 1.0f : Evaluate(Ease::InOutSine, _fade / _fadeTime);
    const float time = run.Binding ? run.Binding->PoseTime(_head) : 0.0f;
    // What the state's clip doesn't move goes back to rest, even if the state before moved it.
    std::vector<std::array<float, 4>> goals;
    goals.reserve(_values.size());
    for (const Value& value : _values)
        goals.push_back(value.Rest);
    for (const Track& track : run.Tracks) {
        const std::array<float, 4> sample = track.Source->Sample(time);
        for (int i = 0; i < 4; ++i)
            if (track.Source->Mask & (1u << i)) goals[track.Value][std::size_t(i)] = sample[std::size_t(i)];
    }
    for (std::size_t i = 0; i < _values.size(); ++i) {
        Value& value = _values[i];
        std::array<float, 4> now = goals[i];
        if (share < 1.0f)
            for (std::size_t part = 0; part < 4; ++part) {
                // For angles the plain difference from 350 to 10 degrees would be -340, a turn the
                // long way round.
                const float way =
                    value.Bound.IsAngles() ? DeltaAngle(value.From[part], now[part]) : now[part] - value.From[part];
                now[part] = value.From[part] + way * share;
            }
        value.Bound.Write(now, value.Mask);
    }
    if (run.Binding) run.Binding->PoseTexts(time);
}

bool AnimatorRun::TakeWay(const std::vector<AnimatorWay>& ways, bool isAny) {
    for (const AnimatorWay& way : ways) {
        if (!Holds(way)) continue;
        const bool isTriggered = std::any_of(way.When.begin(), way.When.end(),
                                             [](const AnimatorWay::Condition& one) { return one.IsTrigger; });
        // A switch that is on would bring it back here for ever.
        if (isAny && way.To == _state && !isTriggered) continue;
        // Used up only by a way that is taken, so a trigger can wait for a later one.
        for (const AnimatorWay::Condition& condition : way.When)
            if (condition.IsTrigger) std::erase(_triggers, condition.Name);
        Enter(way.To, way.Fade);
        return true;
    }
    return false;
}

bool AnimatorRun::Holds(const AnimatorWay& way) const {
    // A way without conditions holds at once, or at the clip's end when it asks for that.
    if (way.IsAtEnd && !_isAtEnd) return false;
    return std::all_of(way.When.begin(), way.When.end(), [this](const AnimatorWay::Condition& condition) {
        if (condition.IsTrigger)
            return std::find(_triggers.begin(), _triggers.end(), condition.Name) != _triggers.end();
        return GetSwitch(condition.Name) == condition.Value;
    });
}

void AnimatorRun::SetTrigger(std::string_view name, bool isSet) {
    const std::vector<std::string>& known = _controller->Triggers;
    if (std::find(known.begin(), known.end(), name) == known.end()) return Warn("trigger", name);
    // Erased first, so that a trigger set twice is still kept only once.
    std::erase(_triggers, name);
    if (isSet) _triggers.emplace_back(name);
}

void AnimatorRun::SetSwitch(std::string_view name, bool value) {
    for (ControllerData::Switch& one : _switches)
        if (one.Name == name) return void(one.Value = value);
    Warn("switch", name);
}

bool AnimatorRun::GetSwitch(std::string_view name) const {
    for (const ControllerData::Switch& one : _switches)
        if (one.Name == name) return one.Value;
    // An unknown switch reads as false after the warning, so a condition that asks for false
    // holds.
    Warn("switch", name);
    return false;
}

void AnimatorRun::Warn(const char* what, std::string_view name) const {
    Log::Warning("[Motion]: The controller " + _controller->Path() + " has no " + what + " \"" + std::string(name) +
                 "\".");
}

}
