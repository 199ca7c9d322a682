#pragma once

#include <functional>

#include "engine/scene/behaviour.h"

namespace Tumble {

enum class SwipeType { Horizontal, Vertical, Omnidirectional };
ENUM_NAMES(SwipeType, Horizontal, Vertical, Omnidirectional)

// Tells of swipes by finger, and of the keys that do the same. A long drag is one swipe for each threshold of its way.
class SwipeDetector final : public Engine::Behaviour {
public:
    std::function<void()> OnSwipeLeftAction;
    std::function<void()> OnSwipeRightAction;
    std::function<void()> OnSwipeUpAction;
    std::function<void()> OnSwipeDownAction;

    // For controls on the screen.
    void OnSwipeLeft() { Call(OnSwipeLeftAction); }
    void OnSwipeRight() { Call(OnSwipeRightAction); }
    void OnSwipeUp() { Call(OnSwipeUpAction); }
    void OnSwipeDown() { Call(OnSwipeDownAction); }

    VALUE(bool, detectSwipeAfterRelease, false);

private:
    void OnStep() override;
    void DetectSwipe();
    void ReadKeys();
    static void Call(const std::function<void()>& action) {
        if (action) action();
    }

    VALUE(SwipeType, swipeDirection, SwipeType::Horizontal);
    VALUE(float, swipeThreshold, 20.0f);  // canvas units
    Engine::Vector2 _fingerDownPos;       // where the pointer is
    Engine::Vector2 _fingerUpPos;         // where the swipe began
};

}
