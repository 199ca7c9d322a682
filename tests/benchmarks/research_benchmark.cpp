#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/draw/frame_output.h"
#include "engine/ui/scroll_view.h"
#include "framework/user_service.h"
#include "hub/tabs_service.h"
#include "progress/progress_service.h"
#include "support/game_run.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// Milliseconds of this thread's own work, whatever else the machine does.
double WorkedFor() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

// The hub of somebody who has played for sixty days. Run it with GALLIUM_NOOP=1 in the environment.
struct OldPlayer {
    GameRun Game{GameRun::ThirtyDays()};

    OldPlayer() {
        FrameOutput output;
        output.Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 563, .Height = 1218});
        output.Canvas = {0, 0, 563, 1218};
        output.PixelsPerUnit = 563.0f / 1125.0f;
        FrameOutput::SetCurrent(std::make_shared<FrameOutput>(std::move(output)));
        Game.ReachScene("Main");
        Properties player = *Game.Me();
        player.Collectables = player.Collectables.Increase(CollectableType::Cups, 3000);
        player.MaxCups = player.Collectables.Safe(CollectableType::Cups);
        const List<Rank> ranks = Game.Get<Tavren::Services::IProgressService>().ListRanksAsync(false).Result();
        player.Unlockables.clear();
        for (const Shared<Rank>& rank : ranks)
            for (const Shared<Research>& research : rank->Researches)
                if (rank->Cups <= player.MaxCups)
                    player.Unlockables.push_back(ProgressExtensions::AsDefaultUnlockable(*research));
        Game.World.Until(Game.Get<Lumo::IUserService>().UpdateAsync(Share(std::move(player))));
    }
    ~OldPlayer() { FrameOutput::SetCurrent(nullptr); }

    void Select(TabType tab) { Start(Game.Get<Tavren::Services::ITabsService>().SelectAsync({.Type = tab})); }
};

void OpenTheRoad(benchmark::State& state) {
    OldPlayer player;
    double slowest = 0.0;
    for (auto _ : state) {
        const double before = WorkedFor();
        player.Select(TabType::Research);
        player.Game.World.Frames();
        slowest = std::max(slowest, WorkedFor() - before);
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
    player.Select(TabType::Research);
    player.Game.World.Seconds(0.5);
    ScrollView& road = *player.Game.Finger.Find("researchPage").Find<ScrollView>();
    std::vector<double> frames;
    for (auto _ : state) {
        for (float way = road.Content().Size().Y - 2436.0f; way > 0.0f; way -= 2.0f * 2436.0f / 60.0f) {
            const double before = WorkedFor();
            road.SetOffset({0.0f, way});
            player.Game.World.Frames();
            frames.push_back(WorkedFor() - before);
        }
    }
    std::ranges::sort(frames);
    state.counters["middle frame, ms"] = frames[frames.size() / 2];
    state.counters["of a hundred the slowest, ms"] = frames[frames.size() * 99 / 100];
    state.counters["slowest frame, ms"] = frames.back();
}
BENCHMARK(ScrollTheRoad)->Unit(benchmark::kMillisecond)->Iterations(2);

}
