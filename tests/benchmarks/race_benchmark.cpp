#include <benchmark/benchmark.h>

#include <iostream>

#include "model/progress.h"
#include "support/driven_race_report.h"
#include "support/race_check.h"

using namespace Tavren::Services;

namespace {

// One race, as it is worked out up to three times between a tap and the start.
void WorkRaceOut(benchmark::State& state) {
    RaceWorld world;
    int counter = 0;
    for (auto _ : state) {
        world.Logger.Lines.clear();
        world.User.Set(Properties::Builder().RaceIndex(Share(RaceIndex{.Base = ++counter})).Build());
        benchmark::DoNotOptimize(world.Simulate(world.Base(counter % 29, 30.0f, "fox", 5)));
    }
}
BENCHMARK(WorkRaceOut)->Unit(benchmark::kMillisecond);

// The counters say how the races end: the share of each place, in percent, and the winners' leads, in seconds.
void TwentyThousandRaces(benchmark::State& state) {
    constexpr int Count = 20000;
    for (auto _ : state) {
        RaceWorld world;
        const RaceStatistics statistics = SimulateRaces(world, Count);
        for (std::size_t place = 1; place < statistics.PlayerPlaces.size(); ++place)
            state.counters["place" + std::to_string(place)] = 100.0 * statistics.PlayerPlaces[place] / Count;
        state.counters["leadMin"] = statistics.SmallestLead;
        state.counters["leadMax"] = statistics.LargestLead;
    }
}
BENCHMARK(TwentyThousandRaces)->Unit(benchmark::kSecond)->Iterations(1);

// One physics step and one frame of six cars, without drawing: boxes on a bare road, or the game as it is.
void FrameOfASixCarRace(benchmark::State& state) {
    const DrivenRaceOptions options{.IsReal = state.range(0) == 1};
    auto race = std::make_unique<DrivenRace>(options);
    race->Countdown();
    for (auto _ : state) {
        race->World.Frames();
        if (race->Finishers().empty()) continue;
        state.PauseTiming();
        race.reset();
        race = std::make_unique<DrivenRace>(options);
        race->Countdown();
        state.ResumeTiming();
    }
}
BENCHMARK(FrameOfASixCarRace)->Arg(0)->Arg(1)->ArgName("isReal")->Unit(benchmark::kMicrosecond);

// From the grid to the last finish, as fast as it goes.
void DriveAWholeRace(benchmark::State& state) {
    double seconds = 0.0;
    for (auto _ : state) {
        DrivenRace race({.IsReal = state.range(0) == 1});
        race.Finish();
        seconds += Engine::Time::Game();
    }
    state.counters["timesRealTime"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(DriveAWholeRace)->Arg(0)->Arg(1)->ArgName("isReal")->Unit(benchmark::kMillisecond);

// Writes how driven races compare with their plans: on every layout, at every time of day, with cars of every surface
// and mechanics.
void DriveEveryLayout(benchmark::State& state) {
    constexpr int RacesOnEach = 8;
    for (auto _ : state) {
        DrivenRaceReport balanced;
        DrivenRaceReport free;
        for (const std::string& track : DrivenRaceReport::RacedTracks()) {
            balanced.DriveOn(track, RacesOnEach, true);
            free.DriveOn(track, RacesOnEach, false);
        }
        DrivenRaceReport::Write(std::cout, balanced, free);
    }
}
BENCHMARK(DriveEveryLayout)->Unit(benchmark::kSecond)->Iterations(1);

}
