/*
 * Maps progress from 0 to 1 onto eased progress by a formula for each ease. Both ends are settled
 * before the formulas, so rounding in them can't miss 0 or 1. Most Out forms are In forms run
 * backwards: 1 minus the value at the remaining progress.
 */
#include "engine/motion/ease.h"

#include <cmath>

#include "engine/core/math.h"

namespace Engine {

namespace {

constexpr float Overshoot = 1.70158f;

float InBack(float t, float overshoot) {
    // Negative while t is below overshoot / (overshoot + 1), which is about 0.63 for 1.70158.
    return t * t * ((overshoot + 1.0f) * t - overshoot);
}

float OutBounce(float t) {
    // Strength is the square of Share, so the first parabola reaches exactly 1 at t = 1 / Share.
    constexpr float Strength = 7.5625f;
    constexpr float Share = 2.75f;
    if (t < 1.0f / Share) return Strength * t * t;
    // Three ever smaller hops, each a parabola around its middle.
    const float middle = t < 2.0f / Share ? 1.5f / Share : t < 2.5f / Share ? 2.25f / Share : 2.625f / Share;
    const float floor = t < 2.0f / Share ? 0.75f : t < 2.5f / Share ? 0.9375f : 0.984375f;
    return Strength * (t - middle) * (t - middle) + floor;
}

}

float Evaluate(Ease ease, float t) {
    // Written as a negation so that NaN gives 0 too.
    if (!(t > 0.0f)) return 0.0f;
    if (t >= 1.0f) return 1.0f;
    const float rest = 1.0f - t;
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InQuad:
            return t * t;
        case Ease::OutQuad:
            return 1.0f - rest * rest;
        case Ease::OutCubic:
            return 1.0f - rest * rest * rest;
        case Ease::InSine:
            return 1.0f - std::cos(t * Pi * 0.5f);
        case Ease::OutSine:
            return std::sin(t * Pi * 0.5f);
        case Ease::InOutSine:
            return 0.5f - 0.5f * std::cos(t * Pi);
        case Ease::InBack:
            return InBack(t, Overshoot);
        case Ease::OutBack:
            return 1.0f - InBack(rest, Overshoot);
        case Ease::InOutBack: {
            // Stronger, so that each half goes as far beyond as a whole one would.
            constexpr float Stronger = Overshoot * 1.525f;
            // Each half runs at double speed and half height: t = 0.25 asks InBack for 0.5.
            return t < 0.5f ? 0.5f * InBack(2.0f * t, Stronger) : 1.0f - 0.5f * InBack(2.0f * rest, Stronger);
        }
        case Ease::OutBounce:
            return OutBounce(t);
    }
    return t;
}

}
