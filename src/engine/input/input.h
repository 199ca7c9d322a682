#pragma once

#include <utility>

#include "engine/core/stream.h"
#include "engine/input/input_event.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int Pointer = 0;
    Vector2 Position;
    Vector2 Delta;  // since the frame before
    TouchPhase Phase = TouchPhase::Began;
};

// Keeps every control switched off while it exists. Release it early or leave the scope.
class InputGuard {
public:
    InputGuard();
    InputGuard(InputGuard&& other) noexcept : _world(std::exchange(other._world, 0)) {}
    InputGuard& operator=(InputGuard&& other) noexcept;
    ~InputGuard() { Release(); }
    void Release();

private:
    int _world;  // the one it counts in; 0 when released
};

// What the player does, polled. Widgets hear of it by themselves (engine/ui).
//
// An edge ("went down") lasts one frame. Code that asks in a physics step sees it in the first step that comes, which
// may be a few frames later, unless that takes longer than 0.1 s.
class Input {
public:
    // From a window or a test; taken in order at the start of the next frame.
    static void Feed(InputEvent event);

    static Vector2 PointerPosition();
    static bool PointerWentDown(int button = 0);
    static bool PointerIsHeld(int button = 0);
    static bool PointerWentUp(int button = 0);

    // On a desktop the mouse is no touch; with the identity of a phone it is the first one.
    static int TouchCount();
    static Touch TouchAt(int index);  // raises an argument error out of range
    static void PresentMouseAsTouch(bool isTouch);

    static bool KeyWentDown(Key key);
    static bool KeyIsHeld(Key key);
    static bool AnyKeyWentDown();  // mouse buttons count
    // Each key that goes down and that no widget took: Escape closes screens.
    static Stream<Key>& KeyListener();

    // The switch of every control in every scene. Canvases that are always live don't care.
    static bool IsSwitchedOn();
    static void SetSwitchedOn(bool isOn);
    static bool IsLive();  // switched on, and no guard is held
    // Whether the pointer is over anything that catches taps; true while input isn't live.
    static bool IsPointerOverUi();
};

}
