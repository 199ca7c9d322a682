#include <gtest/gtest.h>

#include "engine/core/error.h"
#include "framework/utils/math_utils.h"
#include "framework/utils/rich_device.h"
#include "framework/utils/string_extensions.h"
#include "platform/build_settings.h"

using namespace Tavren::Utils;

namespace {

TEST(StringExtensions, TakeNamesApart) {
    using namespace StringExtensions;
    for (const auto& [name, snake] : {std::pair("MetaBoxStartOpen", "meta_box_start_open"),
                                      {"ABCDef", "abc_def"},
                                      {"ABC", "abc"},
                                      {"tutorial_tip_title", "tutorial_tip_title"},
                                      {"", ""}})
        EXPECT_EQ(AsSnakeCase(name), snake);
    EXPECT_EQ(AsMixedCaseLastWord("GarageTab"), "Tab");
    EXPECT_EQ(AsMixedCaseLastWord("abc"), "c");
    EXPECT_EQ(AsMixedCaseLastWord("моё"), "ё");
    EXPECT_THROW(AsMixedCaseLastWord(""), Engine::ArgumentOutOfRangeException);
    EXPECT_EQ(AsBold(AsYellow("+5")), "<b><color=yellow>+5</color></b>");
}

TEST(MathUtils, MapsRanges) {
    using namespace MathUtils;
    EXPECT_EQ(RoundToInt(0.5), 1);
    EXPECT_EQ(RoundToInt(-0.5), -1);
    EXPECT_EQ(RoundToInt(1.49), 1);
    EXPECT_EQ(Interpolate(15, 10, 20, 0, 100), 50);
    EXPECT_EQ(Interpolate(25, 10, 20, 0, 100), 100);
    EXPECT_EQ(InterpolateUnclamped(25, 10, 20, 0, 100), 150);
    EXPECT_EQ(Interpolate(25, 10, 10, 7, 100), 7);
    EXPECT_EQ(InverseLerpUnclamped(3, 3, 8), 0);
}

TEST(RichDevice, OnlyWeakAndroidPhonesAreSlow) {
    using Platform::DeviceType;
    const Platform::BuildSettings before = Platform::Settings();
    const auto qualityOf = [&](DeviceType device, int megahertz, int megabytes) {
        Platform::BuildSettings settings = before;
        settings.Device = device;
        settings.ProcessorMhz = megahertz;
        settings.MemoryMb = megabytes;
        Platform::SetSettings(settings);
        return RichDevice::QualityType();
    };
    EXPECT_EQ(qualityOf(DeviceType::Android, 2200, 4096), QualityType::Performance);
    EXPECT_EQ(qualityOf(DeviceType::Android, 2400, 3072), QualityType::Fidelity);
    EXPECT_EQ(qualityOf(DeviceType::Android, 2400, 3071), QualityType::Performance);
    EXPECT_EQ(qualityOf(DeviceType::Iphone, 1000, 1024), QualityType::Fidelity);
    Platform::SetSettings(before);
}

}
