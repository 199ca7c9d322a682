#pragma once

#include "engine/motion/animated.h"
#include "engine/motion/clip.h"

namespace Engine {

class ClipBinding;

// Hold goes on showing the end and counts as playing.
enum class TimelineWrap { Once, Loop, Hold };
ENUM_NAMES(TimelineWrap, Once, Loop, Hold)

// Plays the longer scenes of a screen, such as the opening of a box, in real time:
//
//   <TimelinePlayer timeline="boxes/Open" wrap="Hold"/>
//
// The timeline calls actions of behaviours at its markers. It stops when its object is switched off.
class TimelinePlayer final : public Animated {
public:
    TimelinePlayer();
    ~TimelinePlayer() override;

    // From the start. Without a timeline nothing happens.
    void Play();
    void Play(ClipRef timeline);
    void Play(ClipRef timeline, TimelineWrap wrap);
    void Stop();  // leaves everything as it stands

    bool IsPlaying() const { return _isPlaying; }
    bool IsPlaying(const ClipRef& timeline) const { return _isPlaying && _timeline.Get() == timeline; }
    float Duration() const { return _timeline.Get() ? _timeline.Get()->Length() : 0.0f; }  // seconds

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Animate() override;

private:
    VALUE(ClipRef, _timeline);
    VALUE(TimelineWrap, _wrap, TimelineWrap::Once);
    VALUE(bool, _playOnEnable, false);
    std::shared_ptr<ClipBinding> _binding;
    float _time = 0.0f;
    bool _isAtStart = true;
    bool _isPlaying = false;
    int _orders = 0;  // how often somebody has said what to play
};

}
