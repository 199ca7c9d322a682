/*
 * Turns pointer drags and key presses into the four swipe actions. OnStep notes where the pointer
 * went down, and DetectSwipe measures the way from there. Keys are read in every step as well.
 */
#include "race_engine/runner/swipe_detector.h"

#include "engine/input/input.h"

namespace Tumble {

BEHAVIOUR(SwipeDetector)

using Engine::Input;
using Engine::Key;

void SwipeDetector::OnStep() {
    if (Input::PointerWentDown()) {
        // Both are set, so that the way from the last touch is not taken for a swipe.
        _fingerDownPos = _fingerUpPos = Input::PointerPosition();
    } else if ((Input::PointerIsHeld() && !detectSwipeAfterRelease) || Input::PointerWentUp()) {
        _fingerDownPos = Input::PointerPosition();
        DetectSwipe();
    }
    ReadKeys();
}

void SwipeDetector::DetectSwipe() {
    const Engine::Vector2 way = _fingerDownPos - _fingerUpPos;
    const float across = std::fabs(way.X);
    const float along = std::fabs(way.Y);
    // With Vertical, a way of (50, 25) counts as up although it goes further sideways.
    if (along > swipeThreshold && (along > across || swipeDirection == SwipeType::Vertical))
        way.Y > 0.0f ? OnSwipeUp() : OnSwipeDown();
    else if (across > swipeThreshold && (across > along || swipeDirection == SwipeType::Horizontal))
        way.X > 0.0f ? OnSwipeRight() : OnSwipeLeft();
    else
        return;
    // The next swipe is measured from here. A way that is too short returns above and keeps the
    // old start, so slow drags add up.
    _fingerUpPos = _fingerDownPos;
}

void SwipeDetector::ReadKeys() {
    const auto wentDown = [](Key arrow, Key letter) { return Input::KeyWentDown(arrow) || Input::KeyWentDown(letter); };
    if (wentDown(Key::Up, Key::W))
        OnSwipeUp();
    else if (wentDown(Key::Down, Key::S))
        OnSwipeDown();
    else if (wentDown(Key::Left, Key::A))
        OnSwipeLeft();
    else if (wentDown(Key::Right, Key::D))
        OnSwipeRight();
}

}
