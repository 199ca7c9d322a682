#pragma once

#include <optional>

#include "model/record_builder.h"

namespace Tavren::Models {

enum class SurfaceType {
    Any = -1,  // no particular one; tracks have only the others
    Plain,
    OffRoad,
    Icy,
    Rainy
};
ENUM_NAMES(SurfaceType, Any, Plain, OffRoad, Icy, Rainy)

// Which generator makes the rivals of a race.
enum class PoolStrategy : std::uint8_t {
    BestCar2,
    BestCar3,
    IndividualEntrancesBestCar,
    FullRandom,
    OrderedRandom,
    LegacyWide,
    AllSandwichCars
};
ENUM_NAMES(PoolStrategy, BestCar2, BestCar3, IndividualEntrancesBestCar, FullRandom, OrderedRandom, LegacyWide,
           AllSandwichCars)

// A span of one surface, in fractions of the raced distance: 0 is the start line, 1 the finish.
struct TrackSurface {
    float StartsAt = 0.0f;
    float EndsAt = 0.0f;

    float Length() const { return EndsAt > StartsAt ? EndsAt - StartsAt : 0.0f; }
    bool operator==(const TrackSurface&) const = default;
    static void Describe(Engine::Description<TrackSurface>& type);
};

// A surface with a car's factor on it.
struct Surface {
    SurfaceType Type = SurfaceType::Plain;
    float Value = 0.0f;

    bool operator==(const Surface&) const = default;
    static void Describe(Engine::Description<Surface>& type);
};

// What is raced: which closed spline, from where, how much of it, and on which surfaces.
struct Track {
    // "greenValleyDay", "greenValleyDay:3" for the player's fourth race there, or "greenValleyDay:3:5" for that one and
    // each fifth after it.
    std::string IndexedTrackId;
    std::string PoolId;
    float TrackLength = 0.0f;                   // share of the spline that is raced; 1 is a lap
    float StartsAt = 0.0f;                      // of the start line on the spline, 0 to 1
    std::optional<float> TimeOffsetMultiplier;  // of the gaps between rivals; 1 when unset
    std::optional<bool> UseDynamicBalance;      // only an explicit false switches it off
    std::vector<TrackSurface> PlainSurfaces;
    std::vector<TrackSurface> OffRoadSurfaces;
    std::vector<TrackSurface> IcySurfaces;
    std::vector<TrackSurface> RainySurfaces;

    std::string TrackId() const;                   // without the race index
    std::optional<int> RequiredRaceIndex() const;  // raises a format error for an index that is no number
    std::optional<int> RepeatsAfter() const;       // races

    class Builder;
    static void Describe(Engine::Description<Track>& type);
};
BUILDER(Track, IndexedTrackId, PoolId, TrackLength, StartsAt, TimeOffsetMultiplier, UseDynamicBalance, PlainSurfaces,
        OffRoadSurfaces, IcySurfaces, RainySurfaces)

// One step of the balancing that a group of races shares. Entries of one id differ by their cups factor.
struct TrackPool {
    std::string Id;
    float CupsFactor = 0.0f;        // applies from this progress on the track on
    int RequiredBaseMetaScore = 0;  // summed over the four surfaces
    int RequiredCarLevel = 0;       // of the reference car
    // Where unset, the parameters' defaults apply.
    std::optional<float> GradientFactor;
    std::optional<int> MinMetaScoreDeviation;  // in quarter points
    std::optional<int> MaxMetaScoreDeviation;
    std::optional<Models::PoolStrategy> PoolStrategy;
    std::optional<int> TargetPlace;  // the finishing place that races aim at, when it is better than the scenario's

    float AvgRequiredBaseMetaScore() const { return float(RequiredBaseMetaScore) * 0.25f; }
    int SumRequiredBaseMetaScore() const { return RequiredBaseMetaScore; }

    class Builder;
    static void Describe(Engine::Description<TrackPool>& type);
};
BUILDER(TrackPool, Id, CupsFactor, RequiredBaseMetaScore, RequiredCarLevel, GradientFactor, MinMetaScoreDeviation,
        MaxMetaScoreDeviation, PoolStrategy, TargetPlace)

namespace TrackExtensions {
// The layout: the id up to the first Day, Night, Cloudy or Sunset.
std::string AsBaseTrackId(const Track& track);
// Without ".replica" and its number: entries that share the scene of another one.
std::string NonReplicatedId(std::string_view trackId);
// Whether the track has no surfaces of its own and takes another one's.
bool DynamicSurfaces(const Track& track);
}

namespace TrackSurfaceExtensions {
float AsLengthSafe(const std::vector<TrackSurface>& surfaces);
}

// The start grid. Places count from 1 at the front; every car stands ahead of the start line.
namespace RoadCarsOffsets {
inline constexpr float BaseStartOffset = 1.0f;  // of the last place, in units of the spline
inline constexpr float StepStartOffset = 0.7f;  // for each place further ahead
float GetStartOffsetPercent(int carPlace, int carsInRace, bool duel, const Track& track);       // of the spline
float GetStartOffsetTrackPercent(int carPlace, int carsInRace, bool duel, const Track& track);  // of the race
}

}
