#pragma once

#include "engine/motion/tween.h"

namespace Engine {

// Lets the children of its object pop up one after another, each time it is switched on and whenever code asks for it:
// lists and rows of rewards. Runs on unscaled time.
class AppearInRow final : public Behaviour {
public:
    void Play();
    Task<> PlayAsync();  // until the last one stands

protected:
    void OnEnable() override;

private:
    VALUE(bool, _playOnEnable, true);
    VALUE(float, _delay, 0.05f);     // seconds between two children
    VALUE(float, _duration, 0.25f);  // seconds of each
    std::vector<Tween> _running;
    ACTION(Play);
};

}
