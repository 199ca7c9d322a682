/*
 * Checks where a window opens, first on a fresh desktop and later from the place it was left at,
 * and that this place survives as text. WindowPlace is a plain value here, so tables of rectangles
 * do without a real window.
 */
#include "engine/draw/window_place.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

constexpr Vector2 Canvas{1125.0f, 2436.0f};

TEST(WindowPlace, TheFirstWindowSuitsTheDesktop) {
    // A normal window takes the full height at 16 to 9 and stands in the middle: 1013 * 16 / 9
    // gives 1801, and (1920 - 1801) / 2 gives 59. Where that is wider than the desktop, as with
    // 1280 by 1024, it takes the whole desktop.
    const struct {
        DesktopRect Desktop;
        // A quick one has the canvas's proportions: 1080 * 1125 / 2436 gives 499. On the desktop
        // 2160 high it is 1400 high and centred both ways.
        bool IsQuick;
        DesktopRect Expected;
    } cases[] = {
        {{0, 27, 1920, 1013}, false, {59, 27, 1801, 1013}}, {{0, 0, 2560, 1080}, false, {320, 0, 1920, 1080}},
        {{0, 0, 1280, 1024}, false, {0, 0, 1280, 1024}},    {{100, 0, 1080, 1920}, false, {100, 0, 1080, 1920}},
        {{0, 0, 1920, 1080}, true, {710, 0, 499, 1080}},    {{0, 0, 3840, 2160}, true, {1596, 380, 647, 1400}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(WindowPlace::First(one.Desktop, Canvas, one.IsQuick).ToText(), WindowPlace{one.Expected}.ToText());
}

TEST(WindowPlace, ALaterOneStandsWhereItWasLeftAsFarAsThereIsAMonitor) {
    const DesktopRect left{0, 0, 1920, 1040};
    const DesktopRect right{1920, 0, 2560, 1400};
    // A window wholly off the remaining monitor is centred there: (1920 - 1600) / 2 = 160. A
    // larger one is cut to the monitor, and one that is partly on it is only pushed inside: 1040 -
    // 600 = 440.
    const struct {
        DesktopRect Was;
        std::vector<DesktopRect> Desktops;
        DesktopRect Expected;
    } cases[] = {
        {{2100, 50, 1600, 900}, {left, right}, {2100, 50, 1600, 900}},
        {{2100, 50, 1600, 900}, {left}, {160, 70, 1600, 900}},
        {{2100, 50, 2300, 1300}, {left}, {0, 0, 1920, 1040}},
        {{-300, 700, 800, 600}, {left}, {0, 440, 800, 600}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(WindowPlace{one.Was}.On(one.Desktops).ToText(), WindowPlace{one.Expected}.ToText());
}

TEST(WindowPlace, ATextGivesItBackAndADamagedOneNothing) {
    // The two lowest bits give all four combinations of the flags. The negative X shows that
    // places left of the main monitor are kept.
    for (const int state : {0, 1, 2, 3}) {
        const WindowPlace place{{-5, 20, 1600, 900}, (state & 1) != 0, (state & 2) != 0};
        EXPECT_EQ(WindowPlace::FromText(place.ToText()), place);
    }
    // Text is refused as a whole when a word is missing or too many, a number is malformed or too
    // large, or a size is not positive.
    for (const char* text : {"", "1 2 3", "0 0 800 600 ", "0 0 800 600 window more", "0 0 800 6e2 window",
                             "0 0 -800 600 window", "0 0 0 0 window", "99999999999999999999 0 800 600 window"})
        EXPECT_FALSE(WindowPlace::FromText(text)) << text;
}

}
}
