#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/math.h"

namespace Engine {

// In the desktop's own units, from the top left corner; without what the window manager puts around a window.
struct DesktopRect {
    int X = 0;
    int Y = 0;
    int Width = 0;
    int Height = 0;

    bool operator==(const DesktopRect&) const = default;
};

// Where a window stands, and where it goes back to from being maximized or from the full screen.
struct WindowPlace {
    DesktopRect Area;
    bool IsMaximized = false;
    bool IsFullscreen = false;

    bool operator==(const WindowPlace&) const = default;
    std::string ToText() const;
    // Nothing when the text isn't one of these.
    static std::optional<WindowPlace> FromText(std::string_view text);

    // The first window on a desktop: as high as there is room, and wide, 16 to 9 at most. One that the processor draws
    // is as narrow as the canvas, since it has to be quick.
    static WindowPlace First(const DesktopRect& desktop, Vector2 canvas, bool isQuick);
    // The same place on the monitors that are there now. A window whose monitor is gone comes to the middle of the
    // first one, and one that has no room gets smaller.
    WindowPlace On(std::span<const DesktopRect> desktops) const;
};

}
