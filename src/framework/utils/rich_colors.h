#pragma once

#include "engine/core/math.h"

// What colours say everywhere in the game.
namespace Tavren::Utils::RichColors {

inline constexpr Engine::Color GreenProgress{0.2f, 0.93f, 0.11f, 1.0f};  // a number goes up
inline constexpr Engine::Color RedProgress{0.91f, 0.2f, 0.28f, 1.0f};    // it doesn't
inline constexpr Engine::Color BlueTimer{0.0f, 0.37f, 0.71f, 1.0f};
inline constexpr Engine::Color RedTimer{1.0f, 0.22f, 0.11f, 1.0f};
inline constexpr Engine::Color PositiveBonus{0.58f, 0.94f, 0.29f, 1.0f};
inline constexpr Engine::Color NegativeBonus{1.0f, 0.51f, 0.51f, 1.0f};

}
