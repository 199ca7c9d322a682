#pragma once

#include "model/car.h"
#include "model/road_data.h"

// How long a car takes over a track. The track's surface spans are cut into slices by the car's boost; each slice has
// one speed. Races are worked out from these times before they are shown, so all of it is single precision in a fixed
// order. Places along the track are shares of the raced distance, speeds are world units a second.
namespace Tavren::Models {

// One span of the track, in driving order.
struct RawSurface {
    float StartsAt = 0.0f;
    float EndsAt = 0.0f;
    SurfaceType Type = SurfaceType::Plain;

    float Length() const { return EndsAt - StartsAt; }
};

namespace RawSurfaceExtensions {
std::vector<RawSurface> AsOrderedSurfaces(const Track& track);
}

// A place of the race and when the car is there.
struct CheckPoint {
    float Percent = 0.0f;
    float Time = 0.0f;  // seconds from the start

    bool operator==(const CheckPoint&) const = default;
    static void Describe(Engine::Description<CheckPoint>& type);
};

// A car with its pilot on a road.
struct SliceDrive {
    float PilotSpeed = 0.0f;
    float SplineLen = 0.0f;             // of the raced track
    const Track* RacedTrack = nullptr;  // without one or without a road, the road allows full speed
    const RoadData* Road = nullptr;
};

struct SurfaceTime {
    static constexpr float NotBuffedSpeed = 1.0f;
    static constexpr float AccelerationTime = 0.25f;  // seconds from one slice's speed to the next one's
    static constexpr float StartAccelerationTime = 1.0f;

    float StartsAt = 0.0f;
    float EndsAt = 0.0f;
    SurfaceType Type = SurfaceType::Plain;
    float SurfaceFactor = 0.0f;  // the boost; 0 for none
    float BuffRatio = 1.0f;      // multiplies it
    float StartOffset = 0.0f;    // what the start grid took from the first span
    bool BeginsSpan = true;      // false for the further slices of one boosted span
    std::optional<float> PreviousSpeed;

    float Length() const { return EndsAt - StartsAt; }
    float Speed() const { return SurfaceFactor * BuffRatio + NotBuffedSpeed; }  // relative to an unboosted car
    float DefaultTime() const { return Length() + StartOffset; }
    float CarTime() const { return Length() / Speed(); }

    // Seconds for the whole slice.
    float Time(const SliceDrive& drive) const;
    // Check points at every step behind the acceleration, and one at the end. The time runs on.
    void AppendCheckPoints(std::vector<CheckPoint>& points, float& accumulatedTime, float percentStep,
                           const SliceDrive& drive) const;

private:
    float FullAccelerationTime() const { return PreviousSpeed ? AccelerationTime : StartAccelerationTime; }
    float AccelerationPercent(const SliceDrive& drive) const;
    float StraightTime(const SliceDrive& drive, float start, float end) const;
};

// A piece of a span boosted by an accumulator, measured from the span's start.
struct AccumulateSegment {
    float StartsAt = 0.0f;
    float EndsAt = 0.0f;
    float SurfaceFactor = 0.0f;
};

namespace AccumulateSegmentExtensions {
std::vector<AccumulateSegment> AsSegments(const std::vector<Accumulate>& steps, float baseCarFactor, float useDistance);
}

// The slices of one car level on one track.
class Surfaces {
public:
    static constexpr float MinSurfaceLength = 0.02f;  // shorter spans and pieces are dropped

    // The start offset is the car's place on the grid, RoadCarsOffsets::GetStartOffsetTrackPercent, or 0.
    Surfaces(const CarLevel& level, const Track& track, float baseBuffFactor, float startOffset);

    // Without the buff ratio and the start offset.
    const std::vector<SurfaceTime>& BaseTimes() const { return _baseTimes; }
    const std::vector<SurfaceTime>& ResultTimes() const { return _resultTimes; }

private:
    std::vector<SurfaceTime> _baseTimes;
    std::vector<SurfaceTime> _resultTimes;
};

// For the developer's console: one line for each span, or for each slice.
namespace SurfaceTimeExtensions {
std::string AsLightLog(const std::vector<SurfaceTime>& surfacesTime);
std::string AsDeepLog(const std::vector<SurfaceTime>& surfacesTime, bool logPrevious);
}

}
