/*
 * Times the work on a large player record and on race calculations. The player benchmarks share
 * the record made by OldPlayer, which is written as JSON, parsed back, or rebuilt with one value
 * changed; making it stays outside the timed loops. The race benchmarks share RacedCar, which
 * picks one track and one car level from the test parameters, and they differ in whether
 * constructing Cars is part of the measured work.
 */
#include <benchmark/benchmark.h>

#include "engine/core/json.h"
#include "model/params.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/scores.h"
#include "model/store.h"
#include "support/filled_player.h"
#include "support/test_params.h"

using namespace Tavren::Models;

namespace {

// Somebody who has played for long: every member filled, all cars, most of the road unlocked.
Shared<Properties> OldPlayer() {
    Properties::Builder player(FilledPlayer());
    for (int i = 0; i < 60; ++i) {
        const std::string number = std::to_string(i);
        // Levels run from 1 to 12 and then start over: car13 gets level 2 and a count of 91.
        player.Car(Car::Builder().Id("car" + number).Level(i % 12 + 1).SkinId("default").Count(i * 7).Build());
        player.Purchase(Share(Lumo::Purchase{.ProductId = "product" + number, .PurchasedAt = Engine::Clock::Now()}));
    }
    for (int i = 0; i < 150; ++i) {
        const std::string number = std::to_string(i);
        player.Unlockable(std::make_shared<const UnlockableTrack>("r" + number, ResearchType::Track, "track" + number));
    }
    return player.Build();
}

void WritePlayer(benchmark::State& state) {
    const Shared<Properties> player = OldPlayer();
    std::size_t size = 0;
    for (auto _ : state) {
        const std::string text = Engine::ToJson(player, Engine::JsonProfile::Document);
        benchmark::DoNotOptimize(size = text.size());
    }
    state.counters["bytes"] = double(size);
}
BENCHMARK(WritePlayer)->Unit(benchmark::kMicrosecond);

void ReadPlayer(benchmark::State& state) {
    // Prepared once, so that writing the text is not part of the figure for reading it.
    const std::string text = Engine::ToJson(OldPlayer(), Engine::JsonProfile::Document);
    for (auto _ : state)
        benchmark::DoNotOptimize(Engine::FromJson<Shared<Properties>>(text, Engine::JsonProfile::Document));
}
BENCHMARK(ReadPlayer)->Unit(benchmark::kMicrosecond);

// Every action of the player does this once.
void ChangePlayer(benchmark::State& state) {
    Shared<Properties> player = OldPlayer();
    // Each round starts from the result of the one before, so MaxCups climbs by one per iteration.
    for (auto _ : state)
        player = Properties::Builder(player).MaxCups(player->MaxCups + 1).Build();
}
BENCHMARK(ChangePlayer)->Unit(benchmark::kMicrosecond);

// The members are initialized from one another in the order of their declaration, so Params has to
// stay first and Raced has to come before Road.
struct RacedCar {
    Shared<ParamsWrapper> Params = TestParams();
    Shared<Track> Raced = Params->Races->Tracks.at(0);
    Shared<CarLevel> Level = Params->Cars->Levels.at(5);
    const RoadData* Road = RoadDataByTrack::GetRoadData(*Raced);
    std::shared_ptr<const Surfaces> Slices() const {
        return std::make_shared<const Surfaces>(*Level, *Raced, Params->Cars->Base->BaseBuffFactor, 0.01f);
    }
};

// Cutting the track into slices and timing them: one car of one race.
void RaceTime(benchmark::State& state) {
    const RacedCar car;
    for (auto _ : state)
        benchmark::DoNotOptimize(Cars(car.Slices(), PilotCoreValues{1.0f}, car.Raced, car.Road).TrackTime());
}
BENCHMARK(RaceTime)->Unit(benchmark::kMicrosecond);

void RacePlan(benchmark::State& state) {
    const RacedCar car;
    // Built once outside the loop, unlike in RaceTime, so cutting the track into slices is not
    // counted here.
    const Cars planned(car.Slices(), PilotCoreValues{1.0f}, car.Raced, car.Road);
    for (auto _ : state)
        benchmark::DoNotOptimize(planned.AsCheckPointsTime());
}
BENCHMARK(RacePlan)->Unit(benchmark::kMicrosecond);

}
