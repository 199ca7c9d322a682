/*
 * Declares the translation of an SDL key into the engine's Key.
 */
#pragma once

#include <SDL_keyboard.h>

#include "engine/input/input_event.h"

namespace Engine {

Key ToKey(const SDL_Keysym& pressed);

}
