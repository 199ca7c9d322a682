#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/math.h"
#include "engine/draw/frame_output.h"
#include "engine/input/input_event.h"

namespace Engine {

struct WindowSettings {
    std::string Title;
    Vector2 Canvas{1125.0f, 2436.0f};  // what the game draws to, in canvas units; it stands in the middle of the window
    int Width = 0;                     // of the window; 0 takes the last place, or what suits the desktop
    int Height = 0;
    std::string LastPlace;  // what was last told to OnPlaceChange
    std::function<void(const std::string&)> OnPlaceChange;
    std::string Icon;  // a sprite
};

enum class WindowEventType {
    Input,
    Resize,
    Focus,     // IsOn: got it
    Minimize,  // IsOn: is hidden now
    Quit       // the window's close button, or the system asks the program to end
};
struct WindowEvent {
    WindowEventType Type = WindowEventType::Input;
    InputEvent Input = {};
    bool IsOn = false;
};

// The game's window. F11 switches to the full screen and back.
class Window {
public:
    // Before anything is drawn: the name that taskbars and other windows know the program by. Raises an error where
    // its window would open unseen, unless the environment variable SDL_VIDEODRIVER asks for that.
    static void RequireDisplay(const std::string& programName);

    explicit Window(const WindowSettings& settings);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // What happened since the last call, in order.
    std::vector<WindowEvent> TakeEvents();
    bool IsFullscreen() const;
    void SetFullscreen(bool isFullscreen);
    bool IsMinimized() const;
    // Where it stands, and whether it fills the screen, for a later one to open in the same way.
    std::string Place() const;

    // The picture of the next frame; new whenever the size of the window changes.
    std::shared_ptr<const FrameOutput> Output();
    // Shows the picture and waits until the next frame is due.
    void Show(int framesPerSecond);

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

// The system's clipboard; one of the program's own where there is no window.
class Clipboard {
public:
    static std::string Text();
    static void SetText(const std::string& text);
};

}
