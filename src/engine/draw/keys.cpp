/*
 * Translates SDL key codes into the engine's keys. The code, which follows the keyboard layout, is
 * looked up first. Only when it is a character outside ASCII without a key of its own does the
 * position on the keyboard decide, through a second lookup in the same table.
 */
#include "engine/draw/keys.h"

#include <SDL_events.h>

namespace Engine {

// Left and right modifiers become one key, as do both Enter keys, and Android's Back button counts
// as Escape. A code that isn't listed gives Other.
static Key Named(SDL_Keycode code) {
    switch (code) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Escape;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_SPACE:
            return Key::Space;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_PAGEUP:
            return Key::PageUp;
        case SDLK_PAGEDOWN:
            return Key::PageDown;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT:
            return Key::Shift;
        case SDLK_LCTRL:
        case SDLK_RCTRL:
            return Key::Control;
        case SDLK_a:
            return Key::A;
        case SDLK_c:
            return Key::C;
        case SDLK_d:
            return Key::D;
        case SDLK_r:
            return Key::R;
        case SDLK_s:
            return Key::S;
        case SDLK_v:
            return Key::V;
        case SDLK_w:
            return Key::W;
        case SDLK_x:
            return Key::X;
        case SDLK_z:
            return Key::Z;
        case SDLK_F1:
            return Key::F1;
        case SDLK_F2:
            return Key::F2;
        case SDLK_F3:
            return Key::F3;
        case SDLK_F12:
            return Key::F12;
        default:
            return Key::Other;
    }
}

Key ToKey(const SDL_Keysym& pressed) {
    const Key key = Named(pressed.sym);
    // On a Cyrillic keyboard no key has a Latin letter; then its place counts, as on the usual one.
    const bool isForeignLetter = pressed.sym > 127 && !(pressed.sym & SDLK_SCANCODE_MASK);
    // Special keys such as F5 carry the scancode bit, and Latin letters lie below 128, so neither
    // is looked up by place: both stay Other if the table lacks them.
    if (key != Key::Other || !isForeignLetter) return key;
    const SDL_Scancode first = SDL_SCANCODE_A;
    // Both SDL's scancodes and its key codes run from A to Z without gaps, so the distance from A
    // carries over. A Cyrillic letter on the place of C is 2 after A and becomes SDLK_c, thus
    // Key::C. Letters on other places, such as those of the brackets, stay Other.
    if (pressed.scancode < first || pressed.scancode > SDL_SCANCODE_Z) return key;
    return Named(SDLK_a + (pressed.scancode - first));
}

}
