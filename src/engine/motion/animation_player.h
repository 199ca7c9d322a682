#pragma once

#include "engine/motion/animated.h"
#include "engine/motion/clip.h"

namespace Engine {

class ClipBinding;

// Plays clips by their names, one at a time, on game time:
//
//   <AnimationPlayer clips="cars/DuckFold cars/DuckUnfold"/>
//
// A finished clip keeps its last pose and goes back to its start for the next time. A player that is switched off
// waits.
class AnimationPlayer final : public Animated {
public:
    AnimationPlayer();
    ~AnimationPlayer() override;

    // One clip of a player. Times are in seconds.
    class State {
    public:
        const std::string& Name() const { return _clip->Name(); }
        float Length() const { return _clip->Length(); }
        float Time() const { return _time; }
        // Calls nothing that lies between. The length is the last pose.
        void SetTime(float time);
        void SetNormalizedTime(float time) { SetTime(time * Length()); }
        float Speed() const { return _speed; }
        // Backwards when negative. At 0 the clip is a pose, set by its time, and calls nothing.
        void SetSpeed(float speed) { _speed = speed; }

    private:
        friend AnimationPlayer;
        ClipRef _clip;
        std::shared_ptr<ClipBinding> _binding;  // since it has played
        float _time = 0.0f;
        float _speed = 1.0f;
        bool _isAtStart = true;  // what lies exactly at its time is still to happen
    };

    // From where its time stands, at once in its pose. Another clip that is playing stops. One that plays already goes
    // on. The first clip is the default; a player without clips plays nothing.
    void Play();
    void Play(std::string_view clip);
    // Back to the start, without a change of the pose.
    void Stop();
    bool IsPlaying() const { return _playing != nullptr; }
    bool IsPlaying(std::string_view clip) const { return _playing && _playing->Name() == clip; }

    int ClipCount();
    State& Clip(std::string_view name);  // raises a key error for one that it doesn't have
    void AddClip(ClipRef clip);

protected:
    void OnEnable() override;
    void Animate() override;

private:
    void Begin(State& state);
    // Templates give the clips before the first use, and code may ask before the wake.
    void TakeClips();

    VALUE(std::vector<ClipRef>, _clips);
    VALUE(bool, _playOnEnable, false);
    std::vector<std::unique_ptr<State>> _states;
    State* _playing = nullptr;
    int _orders = 0;  // how often somebody has said what to play
    bool _hasTaken = false;
};

}
