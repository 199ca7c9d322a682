#pragma once

#include "engine/motion/clip_binding.h"

namespace Engine {

// A controller at work on one object.
//
// Everything that any state changes is bound from the start, with the value that it had then. A state without a track
// for it brings it back to that value, so a state looks the same whatever was before it.
class AnimatorRun {
public:
    AnimatorRun(std::shared_ptr<const AnimatorController> controller, SceneObject& root);

    void Advance(float seconds);
    void Play(int state, float normalizedTime);
    void Restart();
    // Takes away what it has added to values that others move, too.
    void Withdraw();

    int FindState(std::string_view name) const { return _controller->FindState(name); }
    const std::string& State() const { return _controller->States[std::size_t(_state)].Name; }
    void SetTrigger(std::string_view name, bool isSet);
    void SetSwitch(std::string_view name, bool value);
    bool GetSwitch(std::string_view name) const;

private:
    struct Value {
        BoundValue Bound;
        std::uint8_t Mask = 0;
        std::array<float, 4> Rest{};
        std::array<float, 4> From{};  // where the present fade began
    };
    struct Track {
        std::size_t Value;
        const ClipTrack* Source;
    };
    struct StateRun {
        std::vector<Track> Tracks;
        std::unique_ptr<ClipBinding> Binding;  // for calls and texts
    };

    void Bind(SceneObject& root);
    // Takes a way whose conditions hold; true when there was one.
    bool TakeWay(const std::vector<AnimatorWay>& ways, bool isAny);
    bool Holds(const AnimatorWay& way) const;
    void Enter(int state, float fade);
    void Pose();
    void Warn(const char* what, std::string_view name) const;

    std::shared_ptr<const ControllerData> _controller;
    std::vector<Value> _values;
    std::vector<StateRun> _states;
    std::vector<std::string> _triggers;  // that are set
    std::vector<ControllerData::Switch> _switches;

    int _state = 0;
    Playhead _head;
    float _fade = 0.0f;      // seconds since the state was entered
    float _fadeTime = 0.0f;  // how long it takes to get here
    bool _isAtEnd = false;   // the state's clip has come to its end, or to its next round
    bool _isResting = false;
};

}
