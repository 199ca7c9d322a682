#include <benchmark/benchmark.h>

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

}
