/*
 * Tests the real SDL window by pushing events into SDL's queue, as the system would. TakeEvents
 * turns them into WindowEvents in canvas units, and Output says where the canvas lies in the
 * window. The last test runs a whole world with RunInWindow, where a behaviour pushes the click
 * and the closing itself from inside its frames.
 */
#include "engine/draw/window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <csignal>

#include "engine/draw/game_window.h"
#include "engine/input/input.h"
#include "support/test_world.h"

namespace Engine {
namespace {

// Deliberately wide for a tall canvas: the height decides the scale, 400 / 2000 = 0.2, so the
// canvas is 200 pixels wide with 300 free on each side.
WindowSettings Wide() {
    WindowSettings settings;
    settings.Title = "Test";
    settings.Canvas = {1000.0f, 2000.0f};
    settings.Width = 800;
    settings.Height = 400;
    return settings;
}

// SDL copies the event, so a local one will do. A failed assertion leaves only this function, and
// the calling test goes on.
void Push(SDL_Event event) {
    ASSERT_EQ(SDL_PushEvent(&event), 1) << SDL_GetError();
}

void PushButton(int x, int y) {
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = x;
    event.button.y = y;
    Push(event);
}

void PushKey(SDL_Keycode key, SDL_Scancode place = SDL_SCANCODE_UNKNOWN) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = key;
    event.key.keysym.scancode = place;
    Push(event);
}

TEST(Window, TellsInputInCanvasUnits) {
    Window window(Wide());
    // Takes away what opening the window has put into the queue, so that only the pushed events
    // are counted.
    window.TakeEvents();
    // The canvas is 200 pixels wide and stands in the middle, 300 pixels from the left edge.
    PushButton(300, 400);
    // Pixels count from the top, units from the bottom: (400 - 300) / 0.2 = 500 and (400 - 100) /
    // 0.2 = 1500. The next press lies left of the canvas and is still told, with a negative x.
    PushButton(400, 100);
    PushButton(100, 0);
    // Has no scancode, so it must be known by its symbol, while the next one must be known by its
    // place on the keyboard.
    PushKey(SDLK_ESCAPE);
    PushKey(0x444, SDL_SCANCODE_A);  // the Cyrillic letter on that key
    std::vector<InputEvent> inputs;
    for (const WindowEvent& event : window.TakeEvents())
        if (event.Type == WindowEventType::Input) inputs.push_back(event.Input);
    ASSERT_EQ(inputs.size(), 5u);
    EXPECT_EQ(inputs[0].Position, (Vector2{0, 0}));
    EXPECT_EQ(inputs[1].Position, (Vector2{500, 1500}));
    EXPECT_EQ(inputs[2].Position, (Vector2{-1000, 2000}));
    EXPECT_EQ(inputs[3].Key, Key::Escape);
    EXPECT_EQ(inputs[4].Key, Key::A);
}

TEST(Window, AsksToQuitOnATerminationSignal) {
    Window window(Wide());
    window.TakeEvents();
    // By default this signal ends the process, so the test gets any further only if it is handled
    // while a window is open.
    std::raise(SIGTERM);
    const std::vector<WindowEvent> events = window.TakeEvents();
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].Type, WindowEventType::Quit);
}

TEST(Window, HoldsTheCanvasInItsMiddle) {
    Window window(Wide());
    const std::shared_ptr<const FrameOutput> output = window.Output();
    EXPECT_EQ(output->Canvas, (PixelRect{300, 0, 200, 400}));
    EXPECT_EQ(output->View, output->Target->Area());
    EXPECT_FLOAT_EQ(output->PixelsPerUnit, 0.2f);
}

class Counting final : public Behaviour {
public:
    int Frames = 0;
    std::vector<bool> Pauses;

private:
    // Events pushed during a step are taken before a later one: the click of frame 3 is seen after
    // it, and the quit of frame 5 lets frame 6 still run.
    void OnStep() override {
        if (++Frames == 3) PushButton(400, 200);
        if (Frames == 5) {
            SDL_Event close{};
            close.type = SDL_QUIT;
            Push(close);
        }
        // Collected over all frames, because the edge itself is gone after one.
        WentDown = WentDown || Input::PointerWentDown();
    }

public:
    bool WentDown = false;
};

TEST(GameWindow, RunsTheWorldUntilTheWindowCloses) {
    TestWorld test;
    Counting& counting = SceneObject::Create("counting")->Add<Counting>();
    WindowSettings settings = Wide();
    // Gives the window the same canvas as the world's screen.
    settings.Canvas = test.World().Settings().Screen;
    Time::SetTargetFrameRate(500);
    RunInWindow(test.World(), settings);
    EXPECT_EQ(counting.Frames, 6);  // the frame in which it hears of the end is its last one
    EXPECT_TRUE(counting.WentDown);
    EXPECT_TRUE(test.World().IsQuitting());
}

}
}
