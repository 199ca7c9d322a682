#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/draw/frame_output.h"
#include "engine/ui/scroll_view.h"
#include "support/garage_world.h"

using namespace Engine;

namespace {

// Milliseconds of this thread's own work, whatever else the machine does.
double WorkedFor() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

// A player with all cars flicks through them, to the last one and back. Run it with GALLIUM_NOOP=1 in the environment.
void FlickThroughAllCars(benchmark::State& state) {
    Tavren::Services::GarageWorld garage;
    garage.Become("all");
    FrameOutput output = FrameOutput::Fit(563, 1218, {1125.0f, 2436.0f});
    output.Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 563, .Height = 1218});
    FrameOutput::SetCurrent(std::make_shared<FrameOutput>(std::move(output)));
    garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    garage.World.Seconds(0.5);
    const ScrollView& list = *garage.Finger.Find("_scrollView").Get<ScrollView>();
    double slowest = 0.0;
    float end = 1.0f;
    for (auto _ : state) {
        const Vector2 way{end > 0.5f ? -700.0f : 700.0f, 0.0f};
        while (std::fabs(list.NormalizedPosition().X - end) > 0.01f) {
            garage.Finger.Swipe("_scrollView", way);
            for (int frame = 0; frame < 40; ++frame) {
                const double before = WorkedFor();
                garage.World.Frames();
                slowest = std::max(slowest, WorkedFor() - before);
            }
        }
        end = 1.0f - end;
    }
    state.counters["slowest frame, ms"] = slowest;
    FrameOutput::SetCurrent(nullptr);
}
BENCHMARK(FlickThroughAllCars)->Unit(benchmark::kMillisecond)->Iterations(4);

}
