/*
 * Works out where a window should stand and turns that place into a line of text and back. First
 * chooses a place on a desktop for a window without a past, while On brings a saved place onto the
 * desktops there are now. Text from outside goes through FromText, which gives nothing unless the
 * whole line fits.
 */
#include "engine/draw/window_place.h"

#include <algorithm>
#include <cmath>

#include "engine/core/text.h"

namespace Engine {

namespace {

constexpr int LeastWidth = 240;
constexpr int LeastHeight = 360;
// Keeps sums such as X + Width well within an int.
constexpr int LargestNumber = 100000;
constexpr int MostQuickHeight = 1400;
constexpr float WidestShape = 16.0f / 9.0f;

// The index is made of bits: 1 for maximized, 2 for fullscreen. ToText and FromText both depend on
// this order.
constexpr std::string_view States[] = {"window", "maximized", "fullscreen", "fullscreen_maximized"};

int Shared(int from, int length, int otherFrom, int otherLength) {
    // 100 to 400 and 350 to 1350 share 50. Ranges that don't meet give a negative number, hence
    // the 0.
    return std::max(std::min(from + length, otherFrom + otherLength) - std::max(from, otherFrom), 0);
}

}

std::string WindowPlace::ToText() const {
    std::string text;
    for (const int number : {Area.X, Area.Y, Area.Width, Area.Height})
        text += std::to_string(number) + " ";
    return text.append(States[(IsMaximized ? 1 : 0) + (IsFullscreen ? 2 : 0)]);
}

std::optional<WindowPlace> WindowPlace::FromText(std::string_view text) {
    const std::vector<std::string> parts = Split(text, ' ');
    if (parts.size() != 5) return std::nullopt;
    int numbers[4];
    for (std::size_t i = 0; i < 4; ++i) {
        const std::optional<std::int64_t> number = ParseInteger(parts[i]);
        // Checked while still 64 bits wide, before the cast could cut it.
        if (!number || *number < -LargestNumber || *number > LargestNumber) return std::nullopt;
        numbers[i] = int(*number);
    }
    const auto state = std::ranges::find(States, parts[4]);
    if (state == std::end(States) || numbers[2] < LeastWidth || numbers[3] < LeastHeight) return std::nullopt;
    const auto flags = state - std::begin(States);
    return WindowPlace{{numbers[0], numbers[1], numbers[2], numbers[3]}, (flags & 1) != 0, (flags & 2) != 0};
}

WindowPlace WindowPlace::First(const DesktopRect& desktop, Vector2 canvas, bool isQuick) {
    const int height = std::max(isQuick ? std::min(desktop.Height, MostQuickHeight) : desktop.Height, LeastHeight);
    const int narrowest = int(std::lround(float(height) * canvas.X / canvas.Y));
    const int widest = std::min(int(std::lround(float(height) * WidestShape)), desktop.Width);
    // For a canvas of 1125 by 2436 on a desktop of 1920 by 1040, this is 1849, or 480 if quick.
    // The canvas's shape wins over a narrower desktop.
    const int width = isQuick ? narrowest : std::max(narrowest, widest);
    return {{desktop.X + (desktop.Width - width) / 2, desktop.Y + (desktop.Height - height) / 2, width, height}};
}

WindowPlace WindowPlace::On(std::span<const DesktopRect> desktops) const {
    if (desktops.empty()) return *this;
    const auto seen = [this](const DesktopRect& desktop) {
        // Multiplied in 64 bits, as an area can exceed an int.
        return std::int64_t(Shared(Area.X, Area.Width, desktop.X, desktop.Width)) *
               Shared(Area.Y, Area.Height, desktop.Y, desktop.Height);
    };
    const DesktopRect& best = *std::ranges::max_element(desktops, {}, seen);
    const bool isGone = seen(best) == 0;
    const DesktopRect& desktop = isGone ? desktops.front() : best;
    WindowPlace place = *this;
    // Cut to the desktop first, so roomX and roomY aren't negative and the limits of clamp stay in
    // order.
    place.Area.Width = std::min(Area.Width, desktop.Width);
    place.Area.Height = std::min(Area.Height, desktop.Height);
    const int roomX = desktop.Width - place.Area.Width;
    const int roomY = desktop.Height - place.Area.Height;
    // A window 800 wide at 1500 moves to 1120 on a desktop 1920 wide.
    place.Area.X = isGone ? desktop.X + roomX / 2 : std::clamp(Area.X, desktop.X, desktop.X + roomX);
    place.Area.Y = isGone ? desktop.Y + roomY / 2 : std::clamp(Area.Y, desktop.Y, desktop.Y + roomY);
    return place;
}

}
