/*
 * Times the research page of a long-played game: its opening from the hub, and its scrolling. Both
 * benchmarks bring an OldPlayer to the hub first, and give the main thread's work per frame as
 * counters beside the benchmark's own time.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/old_player.h"
#include "engine/ui/scroll_view.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

void OpenTheRoad(benchmark::State& state) {
    OldPlayer player;
    player.ReachTheHub();
    double slowest = 0.0;
    for (auto _ : state) {
        // Measures the tab change and the first frame after it. The 0.3 seconds after each change
        // lie outside the figure and give the page time to come and go.
        const Work before = Work::Done();
        player.Select(TabType::Research);
        player.Game.World.Frames();
        slowest = std::max(slowest, (Work::Done() - before).Main);
        player.Game.World.Seconds(0.3);
        player.Select(TabType::Hub);
        player.Game.World.Seconds(0.3);
    }
    state.counters["slowest opening, ms"] = slowest;
}
BENCHMARK(OpenTheRoad)->Unit(benchmark::kMillisecond)->Iterations(10);

// From the first stop to the last one, two screens a second.
void ScrollTheRoad(benchmark::State& state) {
    OldPlayer player;
    player.ReachTheHub();
    player.Select(TabType::Research);
    player.Game.World.Seconds(0.5);
    ScrollView& road = *player.Game.Finger.Find("researchPage").Find<ScrollView>();
    std::vector<double> frames;
    for (auto _ : state) {
        // A frame moves 81.2 units, a thirtieth of the screen height of 2436. Content 12000 high
        // starts at 9564 and takes 118 frames; it has to be higher than one screen for any frame
        // to be recorded.
        for (float way = road.Content().Size().Y - 2436.0f; way > 0.0f; way -= 2.0f * 2436.0f / 60.0f) {
            const Work before = Work::Done();
            road.SetOffset({0.0f, way});
            player.Game.World.Frames();
            frames.push_back((Work::Done() - before).Main);
        }
    }
    // Once sorted, positions stand for shares: of 236 frames, index 118 is the middle one, and
    // index 233 has about a hundredth of them above it.
    std::ranges::sort(frames);
    state.counters["middle frame, ms"] = frames[frames.size() / 2];
    state.counters["of a hundred the slowest, ms"] = frames[frames.size() * 99 / 100];
    state.counters["slowest frame, ms"] = frames.back();
}
BENCHMARK(ScrollTheRoad)->Unit(benchmark::kMillisecond)->Iterations(2);

}
