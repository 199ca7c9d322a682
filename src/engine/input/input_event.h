#pragma once

#include <cstdint>
#include <string>

#include "engine/core/enum.h"
#include "engine/core/math.h"

namespace Engine {

// The keys that somebody asks for; all the others are Other.
enum class Key : std::uint8_t {
    None,
    Other,
    Escape,  // also the Back key of a phone
    Enter,
    Tab,
    Space,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Shift,
    Control,
    A,
    C,
    D,
    R,
    S,
    V,
    W,
    X,
    Z,
    F1,
    F2,
    F3,
    F12
};
inline constexpr std::size_t KeyCount = std::size_t(Key::F12) + 1;
ENUM_NAMES(Key, None, Other, Escape, Enter, Tab, Space, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp,
           PageDown, Shift, Control, A, C, D, R, S, V, W, X, Z, F1, F2, F3, F12)

enum class InputEventType { PointerMove, PointerDown, PointerUp, Wheel, KeyDown, KeyUp, Text };

// What a window, or a test, tells the game. Positions are canvas units from the bottom left corner of the canvas; those
// beside the letterboxed canvas lie outside of it.
struct InputEvent {
    InputEventType Type = InputEventType::PointerMove;
    Vector2 Position;
    int Pointer = 0;  // 0 is the mouse or the first finger, the others are further fingers
    int Button = 0;   // 0 primary, 1 secondary, 2 middle
    Vector2 Wheel;    // in notches: +Y turns away from the player and shows what is further up
    Engine::Key Key = Engine::Key::None;
    bool IsRepeat = false;  // a held key comes again
    std::string Text = {};  // what was typed, in UTF-8
    bool IsTouch = false;   // of a pointer: a finger, which is over nothing once it is lifted

    static InputEvent Move(Vector2 position, int pointer = 0) {
        return {InputEventType::PointerMove, position, pointer};
    }
    static InputEvent Down(Vector2 position, int pointer = 0, int button = 0) {
        return {InputEventType::PointerDown, position, pointer, button};
    }
    static InputEvent Up(Vector2 position, int pointer = 0, int button = 0) {
        return {InputEventType::PointerUp, position, pointer, button};
    }
    static InputEvent Scroll(Vector2 position, Vector2 notches) {
        return {InputEventType::Wheel, position, 0, 0, notches};
    }
    static InputEvent Press(Engine::Key key, bool isRepeat = false) {
        return {InputEventType::KeyDown, {}, 0, 0, {}, key, isRepeat};
    }
    static InputEvent Release(Engine::Key key) { return {InputEventType::KeyUp, {}, 0, 0, {}, key}; }
    static InputEvent Typed(std::string text) {
        return {InputEventType::Text, {}, 0, 0, {}, Engine::Key::None, false, std::move(text)};
    }
};

}
