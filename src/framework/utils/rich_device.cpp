/*
 * Chooses the quality level from processor clock and memory: on Android one weak figure is enough
 * for Performance, everything else gets Fidelity.
 */
#include "framework/utils/rich_device.h"

#include "framework/utils/rich_host.h"
#include "platform/build_settings.h"

namespace Tavren::Utils {

QualityType RichDevice::QualityType() {
    const Platform::BuildSettings& device = Platform::Settings();
    const bool isSlow = float(device.ProcessorMhz) / 1000.0f <= CpuThreshold || device.MemoryMb < RamThreshold;
    return RichHost::IsAndroid() && isSlow ? QualityType::Performance : QualityType::Fidelity;
}

}
