#pragma once

#include "engine/core/math.h"

namespace Tavren::Ui {

// An amount that the player loses or hasn't got is red, any other white.
inline Engine::Color AmountColor(bool isFine) {
    return isFine ? Engine::Color::White() : Engine::Color{1.0f, 0.0f, 0.0f, 1.0f};
}

}
