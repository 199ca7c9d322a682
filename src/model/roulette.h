#pragma once

#include "model/record_builder.h"
#include "model/track.h"

namespace Engine {
class Random;
}

namespace Tavren::Models {

// The player's state at the pilot training roulette.
struct RouletteIndex {
    bool Available = false;  // the first training has just opened; not stored
    int SpinCount = 0;       // spins so far
    int FreeSpinCount = 0;
    int SkipTimerCount = 0;  // spins that start no waiting time
    // A record without them was never waiting: they are then the moment of loading.
    Engine::DateTime NextSpinAvailableAt = Engine::Clock::Now();
    Engine::DateTime LastFreeSpinRefreshAt = Engine::Clock::Now();
    Engine::DateTime LastSkipTimerRefreshAt = Engine::Clock::Now();

    class Builder;
    static void Describe(Engine::Description<RouletteIndex>& type);
};
class RouletteIndex::Builder : public RecordBuilder<RouletteIndex> {
public:
    using RecordBuilder::RecordBuilder;
    Builder() { _record.NextSpinAvailableAt = _record.LastFreeSpinRefreshAt = _record.LastSkipTimerRefreshAt = {}; }
    SETTERS(Available, SpinCount, FreeSpinCount, SkipTimerCount, NextSpinAvailableAt, LastFreeSpinRefreshAt,
            LastSkipTimerRefreshAt)
};

// Skill points for one surface.
struct RouletteValue {
    SurfaceType Surface = SurfaceType::Plain;
    int Count = 0;
    float Rate = 0.0f;  // weight within its pool

    bool operator==(const RouletteValue&) const = default;
    static void Describe(Engine::Description<RouletteValue>& type);
};

// One place of the roulette.
struct RouletteValuePool {
    int Index = 0;  // its place in the list
    float WinRate = 0.0f;
    std::string ValuesText;  // "plain:3:0.5, any:1:2"
    std::vector<RouletteValue> Values;

    static void Describe(Engine::Description<RouletteValuePool>& type);
};

// Price and waiting time from a number of cups on.
struct RouletteLevel {
    int RequiredCups = 0;  // exceeded
    int TimeToRefreshSeconds = 0;
    int BaseDumbbellsPrice = 0;
    int DoubleDumbbellsPrice = 0;
    int TripleDumbbellsPrice = 0;

    static void Describe(Engine::Description<RouletteLevel>& type);
};

struct RouletteResult {
    SurfaceType Surface = SurfaceType::Plain;
    int Count = 0;

    bool operator==(const RouletteResult&) const = default;
    static void Describe(Engine::Description<RouletteResult>& type);
};

// A spin whose results are set beforehand.
struct RouletteSpin {
    int Index = 0;           // the spins before it
    std::string ResultText;  // "plain:3, icy:2"
    std::vector<RouletteResult> Results;

    static void Describe(Engine::Description<RouletteSpin>& type);
};

struct RouletteSettings {
    int ResultsCount = 0;  // of a spin
    int SkipTimerPerTime = 0;
    int SkipTimerMaxCount = 0;
    int SkipTimerDefaultCount = 0;
    int SkipTimerRefreshSeconds = 0;
    int FreeSpinPerTime = 0;
    int FreeSpinDefaultCount = 0;
    int FreeSpinMaxCount = 0;
    int FreeSpinRefreshSeconds = 0;

    static void Describe(Engine::Description<RouletteSettings>& type);
};

struct RouletteWrapper {
    List<RouletteValuePool> Values;
    List<RouletteLevel> Levels;
    List<RouletteSpin> Spins;
    Shared<RouletteSettings> Settings;

    static void Describe(Engine::Description<RouletteWrapper>& type);
};

// What a place of the roulette shows or pays.
struct RouletteItemContext {
    int Index = 0;
    RouletteValue Value;
};

struct RouletteContext {
    List<RouletteItemContext> Values;
};

namespace RouletteValuesExtensions {
// "any" stands for one of plain, off-road and icy, chosen when the text is read. Both raise a format error for a piece
// without its numbers and an argument error for an unknown surface.
std::vector<RouletteValue> ParseValues(std::string_view text);
std::vector<RouletteResult> ParseResults(std::string_view text);
// By weight. Without a generator each call may give another one. Raises an invalid operation for an empty pool.
RouletteValue AsValue(const RouletteValuePool& pool, Engine::Random* seed = nullptr);
}

}
