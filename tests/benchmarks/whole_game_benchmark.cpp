/*
 * Plays the whole game through an OldPlayer and measures the start, the way from the hub to the
 * grid, the frames of whole races, and the memory left after many races or screens. Progress is
 * judged from outside, by the active scene and by which overlays and objects can be found. Times
 * are taken from the main thread's share of Work and from what Wait returns, and go to counters or
 * a printed table. Races are entered from the hub and lead back to it, because the next one starts
 * there.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <fstream>

#include "base/scene_loaders.h"
#include "benchmarks/old_player.h"
#include "engine/draw/frame_output.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/scenes_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/hub.h"
#include "model/race.h"
#include "model/track.h"
#include "race_engine/driving/race_manager.h"
#include "screens/race/matchmaking/matchmaking_overlay.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "screens/race/results/race_result_overlay.h"
#include "screens/settings/settings_overlay.h"
#include "services/garage/car_service.h"
#include "services/tracks/tracks_service.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// Gives the first T that FindEverywhere returns, or null, so the callers can use it to ask whether
// an overlay is there.
template <class T>
T* Find() {
    const auto found = FindEverywhere<T>();
    return found.empty() ? nullptr : found.front();
}

// The scene's name alone is not enough: while an object called "_parentLayout" exists, the scene
// doesn't count as reached. StartTheGame times both moments, first by the name alone and then by
// this.
bool IsIn(std::string_view scene) {
    return Scenes::Active()->Name() == scene && !FindByName("_parentLayout");
}

// Run it alone: later starts in the same program find fonts, pictures and the card ready.
void StartTheGame(benchmark::State& state) {
    for (auto _ : state) {
        // Read before the player is built, so that the work of its constructor is counted.
        const Work start = Work::Done();
        OldPlayer player;
        // Main is in milliseconds: 2500 becomes 2.5 s.
        state.counters["first picture, s"] = (Work::Done() - start).Main * 1e-3;
        // Each Wait begins where the step before it ended, so the three counters are stretches
        // that follow one another.
        state.counters["hub after that, s"] = player.Wait([] { return Scenes::Active()->Name() == "Main"; });
        state.counters["loading screen gone, s"] = player.Wait([] { return IsIn("Main"); });
    }
}
BENCHMARK(StartTheGame)->Unit(benchmark::kMillisecond)->Iterations(1);

// Opens the line-up for the player's next race and taps on.
void SetOut(OldPlayer& player) {
    GameRun& game = player.Game;
    game.World.Until(game.Get<Lumo::IUserService>().UpdateAsync(
        Properties::Builder(game.Me()).MetaScoreWarningDisabled(true).BoxLimitNoticeDisabled(true).Build()));
    game.World.Until(game.Get<Lumo::IUiService>().CloseAsync());
    game.World.Seconds(0.5);
    game.Finger.Tap("_playButton");
    game.World.RunUntil([] { return Find<Tavren::Ui::RacePreviewOverlay>() != nullptr; });
    game.World.Seconds(1);
    // The finger stays down. The caller must lift it, which lets ComeToTheGrid read the clock
    // right before the release that sets things going.
    game.Finger.Down("start/_actionButton");
}

// The scene can be there before its race manager, and the manager before it is initialised, so all
// of it is asked, the null check first.
bool IsOnTheGrid() {
    const auto* race = Find<Tumble::Race_Manager>();
    return IsIn("Core") && race && race->Initialzed();
}

// Needs a running race with its pause button. Returns only in "Main", where the next SetOut can
// find the play button.
void GoHome(OldPlayer& player) {
    player.Game.Finger.Tap("_pauseButton");
    player.Game.World.Seconds(0.5);
    player.Game.Finger.Tap("_quitButton");
    player.Game.ReachScene("Main");
}

void ComeToTheGrid(benchmark::State& state) {
    OldPlayer player;
    player.ReachTheHub();
    double lineUp = 0.0;
    double loading = 0.0;
    for (auto _ : state) {
        SetOut(player);
        const Work before = Work::Done();
        player.Game.Finger.Up();
        // The work done inside Up() is over before Wait is called, so it is added by hand.
        lineUp += (Work::Done() - before).Main * 1e-3;
        lineUp += player.Wait([] { return Find<Tavren::Ui::MatchmakingOverlay>() != nullptr; });
        // The result is dropped on purpose: the time for which the matchmaking overlay stays open
        // belongs to neither figure.
        player.Wait([] { return Find<Tavren::Ui::MatchmakingOverlay>() == nullptr; });
        loading += player.Wait([] { return IsIn("Core"); });
        // IsIn("Core") can hold before the race manager is ready, and GoHome needs the race. This
        // wait is not timed.
        player.Game.World.RunUntil(IsOnTheGrid);
        player.Game.World.Seconds(1);
        GoHome(player);
    }
    // The sums run over all iterations and the counter divides them: 6 s in three iterations is
    // shown as 2.
    state.counters["line-up, s"] = benchmark::Counter(lineUp, benchmark::Counter::kAvgIterations);
    state.counters["then the grid, s"] = benchmark::Counter(loading, benchmark::Counter::kAvgIterations);
}
BENCHMARK(ComeToTheGrid)->Unit(benchmark::kMillisecond)->Iterations(3);

// Writes what the frames of whole races cost the main thread, in milliseconds, from the countdown to the table.
void DriveThroughTheGame(benchmark::State& state) {
    OldPlayer player;
    player.ReachTheHub();
    GameRun& game = player.Game;
    const Shared<Car> car = game.Get<Tavren::Services::ICarService>().SelectedAsync().Result();
    const List<Track> tracks = game.Get<Tavren::Services::ITracksService>().ListAsync(true).Result();
    std::printf("%-24s%9s%9s%9s%9s\n", "milliseconds", "median", "99 %", "99.9 %", "slowest");
    for (auto _ : state) {
        for (const Shared<Track>& track : tracks) {
            // Argument 0 takes the ids that end in "Day", 1 those that end in "Night"; an id with
            // another ending is driven in neither run.
            if (!track->IndexedTrackId.ends_with(state.range(0) ? "Night" : "Day")) continue;
            // Opens the race directly, without line-up or matchmaking, so that each track gets its
            // turn with the same car. The load is only started here; the frames of RunUntil carry
            // it on.
            Start(game.Get<Lumo::IScenesService>().OpenAsync<Tavren::Services::CoreLoader>(
                Share(CoreContext{.Car = car, .Track = track})));
            game.World.RunUntil(IsOnTheGrid);
            std::vector<double> frames;
            while (!Find<Tavren::Ui::RaceResultOverlay>()) {
                // Now and then, as players do.
                if (frames.size() % 300 == 0) Input::Feed(InputEvent::Press(Key::Space));
                // The key goes down at frames 0, 300, 600 and up at 120, 420, 720. The list grows
                // by one per frame, so each event is fed once.
                if (frames.size() % 300 == 120) Input::Feed(InputEvent::Release(Key::Space));
                // Read after the input is fed, so only the frame itself is measured.
                const Work before = Work::Done();
                game.World.Frames();
                frames.push_back((Work::Done() - before).Main);
            }
            std::ranges::sort(frames);
            // Needs a sorted list with at least one frame. The index is rounded down: of 1001
            // frames, 0.5 takes number 500 and 1.0 number 1000, the slowest.
            const auto at = [&](double share) { return frames[std::size_t(double(frames.size() - 1) * share)]; };
            std::printf("%-24s%9.2f%9.2f%9.2f%9.2f\n", track->IndexedTrackId.c_str(), at(0.5), at(0.99), at(0.999),
                        at(1.0));
            // Through the table, the rewards and an advertisement.
            for (int i = 0; Scenes::Active()->Name() == "Core"; ++i) {
                // Even rounds tap near one end of the screen and odd ones near the other, until
                // something leads out of the race scene.
                const Vector2 point = i % 2 ? Vector2{1040, 2310} : Vector2{562, 200};
                Input::Feed(InputEvent::Down(point));
                // A frame between down and up, so that the two don't arrive in the same one.
                game.World.Frames();
                Input::Feed(InputEvent::Up(point));
                game.World.Seconds(0.5);
            }
            game.ReachScene("Main");
        }
    }
}
BENCHMARK(DriveThroughTheGame)->Arg(0)->Arg(1)->ArgName("isNight")->Unit(benchmark::kSecond)->Iterations(1);

// One reading of the process: what the heap has handed out, and what is resident in physical
// memory. Grow compares two of them.
struct Memory {
    double Used = 0.0;
    double Resident = 0.0;

    // In megabytes.
    static Memory Now() {
        // The first two numbers are the total and the resident size, both in pages. The first is
        // read only to get past it.
        std::ifstream file("/proc/self/statm");
        double all = 0.0;
        double resident = 0.0;
        file >> all >> resident;
        // uordblks counts the blocks in use on the heap, and hblkhd the large ones that were
        // mapped apart from it, so both are needed.
        const struct mallinfo2 heap = mallinfo2();
        // A page is taken as 4096 bytes and a megabyte as a million: 50,000 pages give 204.8.
        return {double(heap.uordblks + heap.hblkhd) / 1e6, resident * 4096.0 / 1e6};
    }
};

// What an evening leaves behind: after a tenth of it and at its end. Without drawing, because the driver that draws
// nothing never gives back what it was sent.
template <class Step>
void Grow(benchmark::State& state, int count, Step step) {
    OldPlayer player;
    player.ReachTheHub();
    FrameOutput::SetCurrent(nullptr);
    for (auto _ : state) {
        Memory early;
        for (int i = 0; i < count; ++i) {
            // Taken before the step of that number: with 200 steps, 20 are done by then. What is
            // filled once and kept is thus mostly in the early reading and doesn't look like
            // growth.
            if (i == count / 10) early = Memory::Now();
            step(player, i);
        }
        const Memory late = Memory::Now();
        state.counters["used, MB"] = late.Used;
        // Growth in percent of the early reading: from 100 MB to 110 MB is 10.
        state.counters["more than early, %"] = 100.0 * (late.Used / early.Used - 1.0);
        state.counters["resident, MB"] = late.Resident;
        state.counters["more resident, %"] = 100.0 * (late.Resident / early.Resident - 1.0);
    }
}

void MemoryAfter200Races(benchmark::State& state) {
    Grow(state, 200, [](OldPlayer& player, int) {
        SetOut(player);
        player.Game.Finger.Up();
        player.Game.World.RunUntil(IsOnTheGrid);
        // Three seconds on the track are enough here: GoHome quits the race, so no result table
        // comes up.
        player.Game.World.Seconds(3);
        GoHome(player);
    });
}
BENCHMARK(MemoryAfter200Races)->Unit(benchmark::kSecond)->Iterations(1);

void MemoryAfter1000Screens(benchmark::State& state) {
    Grow(state, 1000, [](OldPlayer& player, int i) {
        constexpr TabType tabs[] = {TabType::Shop,     TabType::Pilot,  TabType::Garage,
                                    TabType::Research, TabType::Events, TabType::Hub};
        auto& ui = player.Game.Get<Lumo::IUiService>();
        // Goes round the six tabs. Settings open only at odd steps, so they come over Pilot,
        // Research and Hub, but not over the other three.
        player.Select(tabs[i % 6]);
        player.Game.World.Seconds(0.3);
        if (i % 2) player.Game.World.Until(ui.OpenOverlayAsync<Tavren::Ui::SettingsOverlay>());
        player.Game.World.Seconds(0.3);
        // Closes at each step, also after an even one that opened no overlay, so that the next tab
        // is chosen from the same state.
        player.Game.World.Until(ui.CloseAsync());
    });
}
BENCHMARK(MemoryAfter1000Screens)->Unit(benchmark::kSecond)->Iterations(1);

}
