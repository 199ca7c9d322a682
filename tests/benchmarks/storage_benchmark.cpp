#include <benchmark/benchmark.h>

#include "engine/core/file.h"
#include "engine/core/json.h"
#include "model/params.h"
#include "support/device.h"

using namespace Engine;

namespace {

// A player's whole store: what is owned, and the last parameters from the network.
struct FullDevice : Device {
    FullDevice() {
        SetDocument(ReadFile("tests/base/stored_player.json"));
        Restart();
        Store
            ->SetOneAsync("lumo.params.latest", FromJson<std::shared_ptr<const Tavren::Models::ParamsWrapper>>(
                                                    ReadFile("assets/settings/params-master.json")))
            .Result();
        Store->Persist();
    }
};

// Before each race, and when the game pauses.
void WriteTheStore(benchmark::State& state) {
    FullDevice device;
    for (auto _ : state)
        device.Store->Persist();
    state.counters["bytes"] = double(device.Document().size());
}
BENCHMARK(WriteTheStore)->Unit(benchmark::kMillisecond);

// At the start.
void ReadTheStore(benchmark::State& state) {
    FullDevice device;
    for (auto _ : state)
        device.Store->Inflate();
}
BENCHMARK(ReadTheStore)->Unit(benchmark::kMillisecond);

}
