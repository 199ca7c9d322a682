/*
 * Opens the game's window through SDL, turns SDL's events into the engine's own, and paces the
 * frames. A frame takes the events, draws into the target that Output gives, and calls Show, which
 * presents it and waits. Window::Data holds what these steps share: a resize noted while taking
 * events delays both the new target in Output and the record of the window's place in SeePlace.
 * Swap and SleepUntilNextFrame both work with NextFrame, so pacing can pass from the screen to the
 * clock and back. The clipboard at the end works without a window, too.
 */
#include "engine/draw/window.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <thread>

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "engine/draw/gl_context.h"
#include "engine/draw/keys.h"
#include "engine/draw/sprite_source.h"
#include "engine/draw/window_place.h"

namespace Engine {

namespace {

using Moment = std::chrono::steady_clock::time_point;

// The clock counts in whole ticks, so fractions of seconds need this cast, which cuts off what is
// less than a tick.
Moment::duration Seconds(double seconds) {
    return std::chrono::duration_cast<Moment::duration>(std::chrono::duration<double>(seconds));
}

// Of a type that a signal handler may write to. TakeEvents looks at it and clears it.
volatile std::sig_atomic_t endWasAsked = 0;

// The first signal asks the game to end; the next one ends it, should it hang.
void OnSignal(int signal) {
    endWasAsked = 1;
    // Resets this one signal. After a SIGINT, a first SIGTERM still just asks.
    std::signal(signal, SIG_DFL);
}

constexpr int EndSignals[] = {SIGINT, SIGTERM, SIGHUP};

// A window that grows to fill the screen tells its new size before it says why.
constexpr double SettleSeconds = 0.5;

// What Wayland doesn't tell: how much of a desktop's height its panel and the window's title bar take.
constexpr int UnknownBars = 72;

// Without panels, the main one first.
std::vector<DesktopRect> Desktops() {
    // The result has at least one entry, which Open and FitDesktop count on when they take
    // front(). Where SDL reports an error instead of a number of displays, the loop doesn't run
    // and the fallback stands in.
    std::vector<DesktopRect> desktops;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
        SDL_Rect area;
        if (SDL_GetDisplayUsableBounds(i, &area) == 0) desktops.push_back({area.x, area.y, area.w, area.h});
    }
    if (desktops.empty()) desktops.push_back({0, 0, 800, 1000});
    return desktops;
}

void SetIcon(SDL_Window* window, const std::string& name) {
    const SpritePtr sprite = Sprites::Load(name);
    if (!sprite) throw NotSupportedException("The icon " + name + " is missing.");
    PixelBlock block;
    // Raises std::bad_cast if the sprite is of another kind than SpriteSource.
    dynamic_cast<const SpriteSource&>(*sprite).Draw(1.0f, block);
    // Systems want colours that aren't multiplied with their alpha.
    for (std::uint32_t& pixel : block.Pixels) {
        const std::uint32_t alpha = pixel >> 24;
        // An alpha of 0 would divide by zero, and at 255 the colours are the same either way.
        if (alpha == 0 || alpha == 255) continue;
        // With alpha 128, a channel of 64 becomes 64 * 255 / 128 = 127. The limit of 255 keeps a
        // channel from spilling into the next one.
        const auto channel = [&](int shift) { return std::min((pixel >> shift & 255) * 255 / alpha, 255u) << shift; };
        pixel = alpha << 24 | channel(16) | channel(8) | channel(0);
    }
    // The surface borrows the pixels of block rather than owning them, so it has to be freed while
    // block still lives.
    SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(block.Pixels.data(), block.Width, block.Height, 32,
                                                           block.Width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, icon);
    SDL_FreeSurface(icon);
}

}

struct Window::Data {
    SDL_Window* Handle = nullptr;
    // Area is that of the plain window, kept while it is maximized or fullscreen, so that it can
    // return there.
    WindowPlace Place;
    Vector2 Canvas;
    std::shared_ptr<const FrameOutput> Output;
    Moment LastResize;
    // When the next picture is due, by the plan of the last frame.
    Moment NextFrame;
    int SwapInterval = 0;  // in refreshes of the screen
    // Whether SDL accepted the interval. That doesn't prove that swapping waits, which is why Swap
    // checks the time.
    bool SwapWaits = false;
    // The index is the pointer number. A lifted finger leaves -1 in its place instead of being
    // erased, or the fingers after it would change their numbers.
    std::vector<SDL_FingerID> Fingers;

    Vector2 PixelSize() const {
        int width = 0;
        int height = 0;
        SDL_GL_GetDrawableSize(Handle, &width, &height);
        // A size of 0 would break the render target and the divisions that use this.
        return {float(std::max(width, 1)), float(std::max(height, 1))};
    }
    // From the window's own units, which the system may scale, and from the top.
    Vector2 ToCanvas(float x, float y) const {
        int width = 1;
        int height = 1;
        SDL_GetWindowSize(Handle, &width, &height);
        const Vector2 pixels = PixelSize();
        const FrameOutput fit = FrameOutput::Fit(int(pixels.X), int(pixels.Y), Canvas);
        // In a window of 500 by 800 units with 1000 by 1600 pixels, the point (100, 200) is at
        // pixel (200, 1200), counted from the bottom.
        return fit.ToCanvas(
            {x * pixels.X / float(std::max(width, 1)), pixels.Y - y * pixels.Y / float(std::max(height, 1))});
    }
    int PointerOf(SDL_FingerID finger) {
        // With fingers A and B down as 0 and 1, lifting A frees 0. The next finger C gets 0, while
        // B stays 1.
        auto found = std::ranges::find(Fingers, finger);
        if (found == Fingers.end()) {
            // A free place first: the first finger that touches is pointer 0.
            found = std::ranges::find(Fingers, SDL_FingerID(-1));
            if (found == Fingers.end()) found = Fingers.insert(Fingers.end(), finger);
            *found = finger;
        }
        return int(found - Fingers.begin());
    }
    int RefreshRate() const;
    void SetSwapInterval(int refreshes);
    bool Swap(int framesPerSecond);
    void SleepUntilNextFrame(int framesPerSecond);
    // SDL_WINDOW_FULLSCREEN_DESKTOP consists of more than one bit, so the comparison asks for the
    // full set.
    bool Is(unsigned state) const { return (SDL_GetWindowFlags(Handle) & state) == state; }
    void Open(const WindowSettings& settings);
    void FitDesktop();
    void SeePlace();
    void Take(const SDL_Event& event, std::vector<WindowEvent>& events);
    void TakeWindowEvent(const SDL_WindowEvent& event, std::vector<WindowEvent>& events);
};

void Window::RequireDisplay(const std::string& programName) {
    // Set before the video starts, as SDL reads them then. The 0 keeps a value that the
    // environment already has.
    for (const char* system : {"SDL_VIDEO_X11_WMCLASS", "SDL_VIDEO_WAYLAND_WMCLASS"})
        SDL_setenv(system, programName.c_str(), 0);
    GlContext::StartVideo();
    const std::string driver = SDL_GetCurrentVideoDriver();
    // Looks for the driver's name within the value, whatever its case, so a list such as
    // "x11,dummy" counts as asking for dummy.
    const auto asksForIt = [&driver](const char* variable) {
        const char* value = std::getenv(variable);
        return value && SDL_strcasestr(value, driver.c_str());
    };
    if ((driver == "offscreen" || driver == "dummy") && !std::ranges::any_of(GlContext::VideoVariables, asksForIt))
        throw NotSupportedException("There is no display to open a window on. DISPLAY or WAYLAND_DISPLAY names it.");
}

Window::Window(const WindowSettings& settings) : _data(std::make_unique<Data>()) {
    GlContext::Get();
    // Open works out the first size from the canvas, so this has to be set before it.
    _data->Canvas = settings.Canvas;
    _data->Open(settings);
    if (!settings.Icon.empty()) SetIcon(_data->Handle, settings.Icon);
    GlContext::UseWindow(_data->Handle);
    // SDL sets the interval for the current OpenGL context, so this comes after UseWindow.
    _data->SetSwapInterval(1);
    SDL_DisableScreenSaver();
    // Cleared before the handlers are in place, so that a signal meant for an earlier window
    // doesn't end this one.
    endWasAsked = 0;
    for (const int signal : EndSignals)
        std::signal(signal, OnSignal);
}

Window::~Window() {
    // Without a window nobody polls endWasAsked, so signals must end the program by themselves
    // again.
    for (const int signal : EndSignals)
        std::signal(signal, SIG_DFL);
    SDL_EnableScreenSaver();
    // The context lets go of the window before the window is destroyed.
    GlContext::UseWindow(nullptr);
    SDL_DestroyWindow(_data->Handle);
}

void Window::Data::Open(const WindowSettings& settings) {
    // A size counts when both numbers are positive. It wins over the last place, and the system
    // then chooses the position. A last place that can't be read is treated like none.
    const bool isGiven = settings.Width > 0 && settings.Height > 0;
    const std::optional<WindowPlace> last = WindowPlace::FromText(settings.LastPlace);
    const std::vector<DesktopRect> desktops = Desktops();
    if (isGiven)
        Place.Area = {0, 0, settings.Width, settings.Height};
    else
        Place = last ? last->On(desktops) : WindowPlace::First(desktops.front(), Canvas, Device::IsSoftware());
    Handle = GlContext::CreateWindow(settings.Title.c_str(), Place.Area.Width, Place.Area.Height,
                                     SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    // The same limits as LeastWidth and LeastHeight in window_place.cpp, below which a saved place
    // is refused.
    SDL_SetWindowMinimumSize(Handle, 240, 360);
    if (isGiven) return;
    SDL_PumpEvents();  // positions are right once it is known how much the window manager has put around the window
    // The size so far was a guess without the frame; FitDesktop works it out again now that the
    // frame can be measured.
    if (!last) return FitDesktop();
    // The plain place comes first, so that the window has it to return to. A place that is both
    // maximized and fullscreen gets both calls.
    SDL_SetWindowPosition(Handle, Place.Area.X, Place.Area.Y);
    if (Place.IsMaximized) SDL_MaximizeWindow(Handle);
    if (Place.IsFullscreen) SDL_SetWindowFullscreen(Handle, SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Window::Data::FitDesktop() {
    int top = 0;
    int left = 0;
    int bottom = 0;
    int right = 0;
    if (SDL_GetWindowBordersSize(Handle, &top, &left, &bottom, &right) != 0) top = UnknownBars;
    const DesktopRect area = Desktops().front();
    // SDL places and sizes the inside of the window, so its frame is taken off the desktop. With
    // 1920 by 1040, a title bar of 30 and edges of 1, there is room for 1918 by 1009.
    const DesktopRect room{area.X + left, area.Y + top, area.Width - left - right, area.Height - top - bottom};
    Place = WindowPlace::First(room, Canvas, Device::IsSoftware());
    SDL_SetWindowSize(Handle, Place.Area.Width, Place.Area.Height);
    // Openbox won't move a window whose frame is to come where the window stands itself: its title bar would stay above
    // the screen.
    SDL_SetWindowPosition(Handle, Place.Area.X, Place.Area.Y + 1);
    SDL_SetWindowPosition(Handle, Place.Area.X, Place.Area.Y);
}

void Window::Data::SeePlace() {
    // A fresh resize may be the start of maximizing. Stored now, the size of the full screen would
    // replace that of the plain window.
    if (Is(SDL_WINDOW_MINIMIZED) || std::chrono::steady_clock::now() - LastResize < Seconds(SettleSeconds)) return;
    Place.IsFullscreen = Is(SDL_WINDOW_FULLSCREEN_DESKTOP);
    // Returns before IsMaximized is touched, which keeps the state from before the full screen.
    if (Place.IsFullscreen) return;
    Place.IsMaximized = Is(SDL_WINDOW_MAXIMIZED);
    if (Place.IsMaximized) return;
    SDL_GetWindowPosition(Handle, &Place.Area.X, &Place.Area.Y);
    SDL_GetWindowSize(Handle, &Place.Area.Width, &Place.Area.Height);
}

void Window::Data::TakeWindowEvent(const SDL_WindowEvent& event, std::vector<WindowEvent>& events) {
    const auto add = [&events](WindowEventType type, bool isOn) { events.push_back({type, {}, isOn}); };
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            // Read by SeePlace and Output, which both hold off until the size has settled.
            LastResize = std::chrono::steady_clock::now();
            add(WindowEventType::Resize, true);
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
        case SDL_WINDOWEVENT_FOCUS_LOST:
            add(WindowEventType::Focus, event.event == SDL_WINDOWEVENT_FOCUS_GAINED);
            break;
        case SDL_WINDOWEVENT_LEAVE: {
            int x = 0;
            int y = 0;
            if (SDL_GetMouseState(&x, &y) != 0) break;  // a drag goes on out there
            InputEvent last = InputEvent::Move(ToCanvas(float(x), float(y)));
            last.IsTouch = true;  // over nothing, like a finger that is lifted
            events.push_back({WindowEventType::Input, std::move(last), false});
            break;
        }
        case SDL_WINDOWEVENT_MINIMIZED:
            add(WindowEventType::Minimize, true);
            break;
        // Maximizing also brings back a hidden window. It can happen to a visible one as well, so
        // IsOn may be false with no true before it.
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
            add(WindowEventType::Minimize, false);
            break;
        // SDL can send SDL_QUIT as well when its last window is closed, so Quit may arrive twice.
        case SDL_WINDOWEVENT_CLOSE:
            add(WindowEventType::Quit, true);
            break;
        default:
            break;
    }
}

void Window::Data::Take(const SDL_Event& event, std::vector<WindowEvent>& events) {
    const auto add = [&events](InputEvent input) {
        events.push_back({WindowEventType::Input, std::move(input), false});
    };
    switch (event.type) {
        case SDL_QUIT:
            events.push_back({WindowEventType::Quit, {}, true});
            break;
        case SDL_WINDOWEVENT:
            // SDL has one queue for the whole program; events of other windows are dropped here.
            if (event.window.windowID == SDL_GetWindowID(Handle)) TakeWindowEvent(event.window, events);
            break;
        // Fingers also come as a mouse; once is enough.
        case SDL_MOUSEMOTION:
            if (event.motion.which != SDL_TOUCH_MOUSEID)
                add(InputEvent::Move(ToCanvas(float(event.motion.x), float(event.motion.y))));
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            const SDL_MouseButtonEvent& button = event.button;
            if (button.which == SDL_TOUCH_MOUSEID) break;
            const Vector2 position = ToCanvas(float(button.x), float(button.y));
            // Left and right become 0 and 1. The others keep SDL's numbers, from 2 for the middle
            // one, which don't clash with these.
            const int number = button.button == SDL_BUTTON_LEFT    ? 0
                               : button.button == SDL_BUTTON_RIGHT ? 1
                                                                   : int(button.button);
            add(event.type == SDL_MOUSEBUTTONDOWN ? InputEvent::Down(position, 0, number)
                                                  : InputEvent::Up(position, 0, number));
            break;
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            const SDL_TouchFingerEvent& finger = event.tfinger;
            int width = 1;
            int height = 1;
            SDL_GetWindowSize(Handle, &width, &height);
            // SDL gives fingers as shares of the window, while ToCanvas wants window units: 0.5 in
            // a window 800 high is 400.
            const Vector2 position = ToCanvas(finger.x * float(width), finger.y * float(height));
            const int pointer = PointerOf(finger.fingerId);
            InputEvent touch = event.type == SDL_FINGERMOTION ? InputEvent::Move(position, pointer)
                               : event.type == SDL_FINGERDOWN ? InputEvent::Down(position, pointer)
                                                              : InputEvent::Up(position, pointer);
            touch.IsTouch = true;
            add(std::move(touch));
            // Freed after the event has its number, so that the lift is still told for the right
            // pointer.
            if (event.type == SDL_FINGERUP) Fingers[std::size_t(pointer)] = SDL_FingerID(-1);
            break;
        }
        case SDL_MOUSEWHEEL: {
            int x = 0;
            int y = 0;
            SDL_GetMouseState(&x, &y);
            // The precise values keep the fractions of a step that touchpads send.
            add(InputEvent::Scroll(ToCanvas(float(x), float(y)), {event.wheel.preciseX, event.wheel.preciseY}));
            break;
        }
        case SDL_KEYDOWN:
            add(InputEvent::Press(ToKey(event.key.keysym), event.key.repeat != 0));
            break;
        case SDL_KEYUP:
            add(InputEvent::Release(ToKey(event.key.keysym)));
            break;
        case SDL_TEXTINPUT:
            add(InputEvent::Typed(event.text.text));
            break;
        default:
            break;
    }
}

std::vector<WindowEvent> Window::TakeEvents() {
    std::vector<WindowEvent> events;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // Both press and release of F11 are held back, so the game doesn't see a release without
        // its press. Repeats are ignored, or a held key would switch back and forth.
        const bool isFullscreenKey =
            (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP) && event.key.keysym.sym == SDLK_F11;
        if (!isFullscreenKey)
            _data->Take(event, events);
        else if (event.type == SDL_KEYDOWN && event.key.repeat == 0)
            SetFullscreen(!IsFullscreen());
    }
    // After the queue is empty, so that a resize in it has already set LastResize.
    _data->SeePlace();
    if (endWasAsked) {
        endWasAsked = 0;
        events.push_back({WindowEventType::Quit, {}, true});
    }
    return events;
}

bool Window::IsFullscreen() const {
    return _data->Is(SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Window::SetFullscreen(bool isFullscreen) {
    // Noted here because SeePlace may not have caught up yet, and it leaves IsMaximized alone once
    // the window is fullscreen.
    if (isFullscreen && !IsFullscreen()) _data->Place.IsMaximized = _data->Is(SDL_WINDOW_MAXIMIZED);
    if (SDL_SetWindowFullscreen(_data->Handle, isFullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0)
        Log::Warning(std::string("[Draw]: The window can't change its size: ") + SDL_GetError());
    else if (!isFullscreen && _data->Place.IsMaximized)
        SDL_MaximizeWindow(_data->Handle);
}

bool Window::IsMinimized() const {
    return _data->Is(SDL_WINDOW_MINIMIZED);
}

std::string Window::Place() const {
    // As SeePlace last saw it, so a change within the last half second may not be in it yet.
    return _data->Place.ToText();
}

std::shared_ptr<const FrameOutput> Window::Output() {
    const Vector2 size = _data->PixelSize();
    const int width = int(size.X);
    const int height = int(size.Y);
    std::shared_ptr<const FrameOutput>& output = _data->Output;
    if (output && output->Target->Width() == width && output->Target->Height() == height) return output;
    // While the window is being dragged to its new size the old picture is stretched: drawing all type and sprites
    // anew for each step in between would make it stutter.
    const auto sinceResize = std::chrono::steady_clock::now() - _data->LastResize;
    // Each further resize starts the wait again. The first call has no old picture to fall back on
    // and goes on to make one.
    if (output && sinceResize < std::chrono::milliseconds(120)) return output;
    auto fresh = std::make_shared<FrameOutput>(FrameOutput::Fit(width, height, _data->Canvas));
    RenderTargetSettings settings;
    settings.Width = width;
    settings.Height = height;
    fresh->Target = std::make_shared<RenderTarget>(settings);
    fresh->IsQuick = Device::IsSoftware();
    // Whoever still holds the old output keeps it alive through its shared pointer.
    return output = fresh;
}

// Of the screen that the window is on; 0 where that isn't known.
int Window::Data::RefreshRate() const {
    SDL_DisplayMode mode{};
    const int screen = SDL_GetWindowDisplayIndex(Handle);
    return screen >= 0 && SDL_GetCurrentDisplayMode(screen, &mode) == 0 ? mode.refresh_rate : 0;
}

void Window::Data::SetSwapInterval(int refreshes) {
    // SDL is asked just when the number changes; otherwise SwapWaits keeps its last answer, even a
    // failed one.
    if (std::exchange(SwapInterval, refreshes) == refreshes) return;
    SwapWaits = SDL_GL_SetSwapInterval(refreshes) == 0;
}

// Shows each picture for whole refreshes of the screen: in any other rhythm some would stay longer than others, which
// stutters. False where nothing waits for the screen.
bool Window::Data::Swap(int framesPerSecond) {
    // Asked for at each swap, since the window may have moved to another screen.
    const double refreshRate = double(RefreshRate());
    // At 60 Hz, 30 frames per second give 2 refreshes; at 144 Hz, 60 give 2, so 72 are shown. The
    // 0.1 lets a screen of 59 Hz still count as 2 for 30. An unknown rate gives 1.
    const int refreshes = std::max(int(refreshRate / double(framesPerSecond) + 0.1), 1);
    SetSwapInterval(refreshes);
    const bool isPacedByScreen = SwapWaits && refreshRate > 0.0;
    // Some systems wait for one refresh only, whatever the interval.
    if (isPacedByScreen) std::this_thread::sleep_until(NextFrame - Seconds(0.5 / refreshRate));
    SDL_GL_SwapWindow(Handle);
    if (!isPacedByScreen) return false;
    // Others don't wait at all, though they say so. Not quite to the planned moment: after a late picture that plan is
    // late, too, and a screen that does wait must set the pace again.
    if (std::chrono::steady_clock::now() < NextFrame - Seconds(0.25 / refreshRate))
        std::this_thread::sleep_until(NextFrame - Seconds(0.02 / refreshRate));
    // Counted from now rather than from the old plan, so that one late picture doesn't make the
    // following ones hurry. Two refreshes at 60 Hz are 33.3 ms.
    NextFrame = std::chrono::steady_clock::now() + Seconds(double(refreshes) / refreshRate);
    return true;
}

void Window::Data::SleepUntilNextFrame(int framesPerSecond) {
    const Moment::duration length = Seconds(1.0 / double(framesPerSecond));
    // Adding to the plan instead of to the present keeps small oversleeps from piling up.
    NextFrame += length;
    const Moment now = std::chrono::steady_clock::now();
    // More than one frame behind or two ahead, the plan is dropped, so a long pause isn't followed
    // by a rush of frames, nor a change of rate by a long wait.
    if (now > NextFrame + length || now + length * 2 < NextFrame) NextFrame = now;
    // Sleep can overshoot, so less than 1.5 ms isn't worth it. The time isn't lost, as NextFrame
    // stays where it was.
    if (now + std::chrono::microseconds(1500) < NextFrame) std::this_thread::sleep_until(NextFrame);
}

void Window::Show(int framesPerSecond) {
    Data& data = *_data;
    // The pacing divides by this number.
    framesPerSecond = std::max(framesPerSecond, 1);
    // Before the first Output, or while hidden, nothing is presented, but the sleep below still
    // keeps the caller's loop from spinning.
    if (data.Output && !IsMinimized()) {
        const Vector2 size = data.PixelSize();
        const RenderTarget& picture = *data.Output->Target;
        const Vector2 pictureSize{float(picture.Width()), float(picture.Height())};
        // Fitted by the picture's own size, which differs from the window's while a resize
        // settles.
        const PixelRect area = FrameOutput::Fit(int(size.X), int(size.Y), pictureSize).Canvas;
        DeviceAccess::Present(picture, area, int(size.X), int(size.Y));
        if (data.Swap(framesPerSecond)) return;
    }
    data.SleepUntilNextFrame(framesPerSecond);
}

static std::string& OwnClipboard() {
    static std::string text;
    return text;
}

std::string Clipboard::Text() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return OwnClipboard();
    char* const text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    // Where the system holds no text, such as after an image was copied, this gives what SetText
    // last stored. An empty text that the system does hold is returned as it is.
    return copy.empty() && !SDL_HasClipboardText() ? OwnClipboard() : copy;
}

void Clipboard::SetText(const std::string& text) {
    // Stored in any case, so that Text can find it without video or if SDL fails.
    OwnClipboard() = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

}
