#pragma once

#include <span>
#include <string_view>

#include "model/track.h"

namespace Tavren::Models {

// How much of a car's full speed the road allows at one place of the closed spline.
struct RoadSpeedPoint {
    float PathPercent = 0.0f;    // 0 to 1
    float GoodSpeedMult = 1.0f;  // 0.75 in the tightest bends, 1 on straights
};

// The speed profile of one track layout, shared by its day, night, cloudy and sunset tracks.
class RoadData {
public:
    RoadData(std::vector<RoadSpeedPoint> speedPoints, float splineLenght)
        : _speedPoints(std::move(speedPoints)), _splineLenght(splineLenght) {}

    std::span<const RoadSpeedPoint> SpeedPoints() const { return _speedPoints; }  // by ascending place
    float SplineLenght() const { return _splineLenght; }                          // in world units

    // The average multiplier over a stretch of the race, given in fractions of the raced distance.
    float GetSegmentAvgSpeed(float segmentStart, float segmentEnd, float trackLen, float trackStart) const;

private:
    std::vector<RoadSpeedPoint> GatherSpeedPoints(float start, float end, float endClamped) const;
    int BinarySearchClosestLeft(float percent) const;

    std::vector<RoadSpeedPoint> _speedPoints;
    float _splineLenght;
};

namespace RoadDataByTrack {
// Null for a layout that has no profile.
const RoadData* GetRoadData(const Track& track);
const RoadData* GetRoadData(std::string_view baseTrackId);
}

}
