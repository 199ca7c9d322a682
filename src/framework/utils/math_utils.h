#pragma once

#include "engine/core/math.h"

// Moving a value from one range to another. An empty range counts as not begun: 0, or the new minimum.
namespace Tavren::Utils::MathUtils {

inline std::int32_t RoundToInt(double value) {  // halves go away from zero
    return Engine::RoundHalfAway(value);
}
inline float LerpUnclamped(float a, float b, float t) {
    return Engine::LerpUnclamped(a, b, t);
}
inline float InverseLerpUnclamped(float a, float b, float value) {
    return b - a == 0.0f ? 0.0f : (value - a) / (b - a);
}

inline float InterpolateUnclamped01(float value, float oldMin, float oldMax) {
    return InverseLerpUnclamped(oldMin, oldMax, value);
}
inline float InterpolateUnclamped(float value, float oldMin, float oldMax, float newMin, float newMax) {
    return newMin + (newMax - newMin) * InterpolateUnclamped01(value, oldMin, oldMax);
}
// These stay within the new range.
inline float Interpolate01(float value, float oldMin, float oldMax) {
    return Engine::Clamp01(InterpolateUnclamped01(value, oldMin, oldMax));
}
inline float Interpolate(float value, float oldMin, float oldMax, float newMin, float newMax) {
    return newMin + (newMax - newMin) * Interpolate01(value, oldMin, oldMax);
}

}
