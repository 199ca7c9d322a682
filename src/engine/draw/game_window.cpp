#include "engine/draw/game_window.h"

#include <chrono>

#include "engine/input/input.h"
#include "engine/scene/world.h"

namespace Engine {

void RunInWindow(World& world, const WindowSettings& settings) {
    Window window(settings);
    using Clock = std::chrono::steady_clock;
    Clock::time_point last = Clock::now();
    std::string place = settings.LastPlace;
    while (!world.IsQuitting()) {
        std::vector<WindowEvent> events = window.TakeEvents();
        // Before the world hears that it ends, and saves.
        if (settings.OnPlaceChange && window.Place() != place) settings.OnPlaceChange(place = window.Place());
        for (WindowEvent& event : events) {
            switch (event.Type) {
                case WindowEventType::Input:
                    Input::Feed(std::move(event.Input));
                    break;
                case WindowEventType::Focus:
                    world.Focus(event.IsOn);
                    break;
                case WindowEventType::Minimize:
                    world.Pause(event.IsOn);
                    break;
                case WindowEventType::Quit:
                    world.Quit();
                    break;
                case WindowEventType::Resize:
                    break;
            }
        }
        if (window.IsMinimized() && !world.IsQuitting()) {
            // A paused game stands still, but its clock doesn't.
            window.Show(20);
            continue;
        }
        const std::shared_ptr<const FrameOutput> output = window.Output();
        output->Clear();
        FrameOutput::SetCurrent(output);
        const Clock::time_point now = Clock::now();
        world.Frame(std::chrono::duration<double>(now - std::exchange(last, now)).count());
        window.Show(Time::TargetFrameRate());
    }
    FrameOutput::SetCurrent(nullptr);
}

}
