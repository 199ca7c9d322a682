#pragma once

#include "engine/core/enum.h"

namespace Engine {

// How a motion spends its time. The back eases go beyond their ends by a tenth before they settle.
enum class Ease {
    Linear,
    InQuad,
    OutQuad,
    OutCubic,
    InSine,
    OutSine,
    InOutSine,
    InBack,
    OutBack,
    InOutBack,
    OutBounce
};
ENUM_NAMES(Ease, Linear, InQuad, OutQuad, OutCubic, InSine, OutSine, InOutSine, InBack, OutBack, InOutBack, OutBounce)

// From 0 at 0 to 1 at 1, exactly at both ends; progress outside of that is clamped.
float Evaluate(Ease ease, float progress);

}
