#pragma once

#include "engine/scene/object.h"

// What drivers know about a road. Places are shares of its closed spline, 0 to 1; lists are ordered by them, and a
// value between two points lies evenly between theirs, round the seam as well.
namespace Tavren::Services {

class TrackSpline;

// How much of a car's full speed the road allows.
class RoadSpeed {
public:
    struct Point {
        float PathPercent = 0.0f;
        float GoodSpeedMult = 1.0f;
    };
    RoadSpeed() = default;
    explicit RoadSpeed(std::vector<Point> speedPoints) : SpeedPoints(std::move(speedPoints)) {}
    float GetSpeedMultByPercent(float percent) const;
    void Reverse();  // for driving the other way

    std::vector<Point> SpeedPoints;
};

// The racing line.
class RoadBestPath {
public:
    struct Point {
        float Percent = 0.0f;
        float Offset = 0.0f;  // to the right of the middle, in world units
    };
    RoadBestPath() = default;
    explicit RoadBestPath(std::vector<Point> pathInfos) : PathInfos(std::move(pathInfos)) {}
    // A worse driver stays nearer to the middle.
    float GetTargetXByPercent(float percent, float pathQuality) const { return GetXByPercent(percent) * pathQuality; }
    float GetXByPercent(float percent) const;

    std::vector<Point> PathInfos;
};

// Where the road is so narrow that cars are kept in its middle, one behind the other.
class RoadLimits {
public:
    struct Segment {
        float SegmentStartPercent = 0.0f;  // reaches to the next one's
        bool LimitActive = false;
    };
    RoadLimits() = default;
    explicit RoadLimits(std::vector<Segment> segments) : RoadLimitSegments(std::move(segments)) {}

    // The caller keeps where it is: the segment that it comes to next, and its laps.
    // False without segments. Finds the one at that place.
    bool SetRoadLimit(float percent, int& limitSegmentIndex) const;
    // Whether the limit holds on the segment of the index. Goes on to the next one and says where that begins, with the
    // laps counted in.
    bool UpdateRoadLimit(int& limitSegmentIndex, int& limitSegmentLaps, float& nextLimitPercent) const;
    void ReverseRoadLimits();  // for driving the other way
    bool IsNarrowAt(float percent) const;

    std::vector<Segment> RoadLimitSegments;
};

// In templates, points are separated by commas:
//   <RoadAttributes Speed="0 1, 0.5 0.8" BestPath="0.1 0.6, 0.6 -0.6" Limits="0 true, 0.4 false"/>
void ParseValue(std::string_view text, RoadSpeed& speed);
void ParseValue(std::string_view text, RoadBestPath& path);
void ParseValue(std::string_view text, RoadLimits& limits);

class RoadAttributes final : public Engine::Behaviour {
public:
    VALUE(bool, Reversed, false);   // raced against the direction of the spline
    VALUE(RoadSpeed, Speed);        // at least one point
    VALUE(RoadBestPath, BestPath);  // at least one point
    VALUE(RoadLimits, Limits);

    Engine::Handle<Tavren::Services::TrackSpline> TrackSpline;  // set when the track is put together
};

}
