#pragma once

#include "engine/core/enum.h"

namespace Tavren::Utils {

enum class QualityType { Fidelity, Performance };
ENUM_NAMES(QualityType, Fidelity, Performance)

// How much the device can do. Only phones with Android come in slow.
namespace RichDevice {
inline constexpr float CpuThreshold = 2.2f;  // GHz; up to here one is slow
inline constexpr int RamThreshold = 3072;    // MB; below this, too

QualityType QualityType();
}

}
