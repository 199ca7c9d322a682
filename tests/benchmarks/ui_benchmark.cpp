/*
 * Times frames of a canvas with 2,000 widgets: left alone, with one text changed, with one widget
 * toggled, with the page moved and with every widget turned, and then the opening and closing of a
 * page template. Each benchmark builds its own Screenful outside the timed loop, so a figure holds
 * only the change and the frames that take it in. The current FrameOutput is shared by the whole
 * program: the constructor of Screenful sets it and the destructor clears it.
 */
#include <benchmark/benchmark.h>

#include "engine/core/worker.h"
#include "engine/draw/frame_output.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// A screen of 2,000 widgets, half of them pictures and half of them texts. What is drawn to is tiny, and with
// GALLIUM_NOOP=1 in the environment the figures are those of the game's own work, without a software renderer's.
struct Screenful {
    // Members are built in order, so the world must stay above the canvas, whose initialiser
    // already creates an object.
    TestWorld World;
    SceneObject& Canvas = *SceneObject::Create("canvas");
    SceneObject* Page = nullptr;
    std::vector<SceneObject*> Widgets;

    Screenful() {
        FrameOutput output = FrameOutput::Fit(30, 64, {1125.0f, 2436.0f});
        output.Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 30, .Height = 64});
        FrameOutput::SetCurrent(std::make_shared<FrameOutput>(std::move(output)));
        Canvas.Add<Engine::Canvas>();
        Page = &*SceneObject::CreateElement("page", Canvas);
        for (int i = 0; i < 2000; ++i) {
            SceneObject& widget = *SceneObject::CreateElement("widget", *Page);
            widget.SetSize({100, 40});
            // Ten columns 110 apart and 200 rows 12 apart: widget 0 is at (-500, -1200), widget
            // 1999 at (490, 1188). Rows overlap, as a widget is 40 high.
            widget.SetAnchoredPosition({float(i % 10) * 110 - 500, float(i / 10) * 12 - 1200});
            // Odd numbers are texts, 2, 6, 10 and so on have a sprite, and multiples of 4 are
            // images without one. The benchmarks below pick their widgets by this rule.
            if (i % 2)
                widget.Add<Text>().SetText("Level " + std::to_string(i));
            else if (i % 4)
                widget.Add<Image>().SetSprite("button_green");
            else
                widget.Add<Image>();
            Widgets.push_back(&widget);
        }
        // The first frames of the new widgets run here, before any timing.
        World.Frames(3);
    }
    ~Screenful() { FrameOutput::SetCurrent(nullptr); }
};

void FrameOf2000Widgets(benchmark::State& state) {
    Screenful screen;
    for (auto _ : state)
        screen.World.Frames();
}
BENCHMARK(FrameOf2000Widgets)->Unit(benchmark::kMicrosecond);

void FrameOf2000WidgetsWhereOneTextChanges(benchmark::State& state) {
    Screenful screen;
    int count = 0;
    for (auto _ : state) {
        // 1001 is odd and so has a Text. The count makes each string differ from the last.
        screen.Widgets[1001]->Get<Text>()->SetText(std::to_string(++count));
        screen.World.Frames();
    }
}
BENCHMARK(FrameOf2000WidgetsWhereOneTextChanges)->Unit(benchmark::kMicrosecond);

void FrameOf2000WidgetsWhereOneAppearsOrGoes(benchmark::State& state) {
    Screenful screen;
    for (auto _ : state) {
        // Hides the widget in one iteration and shows it in the next, so the figure is a mean of
        // both.
        screen.Widgets[1000]->SetActive(!screen.Widgets[1000]->ActiveSelf());
        screen.World.Frames();
    }
}
BENCHMARK(FrameOf2000WidgetsWhereOneAppearsOrGoes)->Unit(benchmark::kMicrosecond);

void FrameOf2000WidgetsOnAMovingPage(benchmark::State& state) {
    Screenful screen;
    float x = 0.0f;
    for (auto _ : state) {
        // x climbs from 1 to 101, then drops to 0, so the page has a new position in every frame.
        screen.Page->SetAnchoredPosition({x = x > 100.0f ? 0.0f : x + 1.0f, 0.0f});
        screen.World.Frames();
    }
}
BENCHMARK(FrameOf2000WidgetsOnAMovingPage)->Unit(benchmark::kMicrosecond);

void FrameOf2000WidgetsThatAllTurn(benchmark::State& state) {
    Screenful screen;
    float angle = 0.0f;
    for (auto _ : state) {
        angle += 1.0f;
        for (SceneObject* widget : screen.Widgets)
            widget->SetLocalAngles({0.0f, 0.0f, angle});
        screen.World.Frames();
    }
}
BENCHMARK(FrameOf2000WidgetsThatAllTurn)->Unit(benchmark::kMicrosecond);

// Apart, so that its instructions can be counted without all that happens once.
[[gnu::noinline]] void OpenAndDraw(const Template& page, TestWorld& world) {
    const Ref<SceneObject> copy = Copy(&page);
    world.Frames();
    // Destroyed within the call, so that copies don't pile up; the frame after it adds the cost of
    // the removal.
    copy->DestroyNow();
    world.Frames();
}

void OpenAndDrawTheWidgetPage(benchmark::State& state) {
    Screenful screen;
    // The widgets go with their page, which leaves the canvas and the world. Page and Widgets are
    // not used after this.
    screen.Page->DestroyNow();
    const Template& page = *Templates::Load("WidgetPage");
    // An untimed first opening, so that what happens only once stays out of the loop.
    OpenAndDraw(page, screen.World);
    Workers::Drain();  // helpers decode its pictures
    screen.World.Frames();
    for (auto _ : state)
        OpenAndDraw(page, screen.World);
}
BENCHMARK(OpenAndDrawTheWidgetPage)->Unit(benchmark::kMillisecond);

}
