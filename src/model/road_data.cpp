/*
 * Tells what share of its full speed a car may keep over a stretch of road. The table of profiles
 * is built at the first lookup and searched by base track id. For a stretch, GetSegmentAvgSpeed
 * turns fractions of the race into places on the closed spline, GatherSpeedPoints collects the
 * profile's points from one end to the other, and each neighbouring pair adds its mean, weighted
 * by its length. A place past 1 lies on the next lap and is folded back before the search.
 */
#include "model/road_data.h"

#include <algorithm>

#include "engine/core/log.h"
#include "model/road_data_table.h"

namespace Tavren::Models {

namespace {

constexpr float SlowestAverage = 0.75f;
// Points closer than this count as one.
constexpr float SmallestGap = 0.001f;

// Interpolates between two neighbours, which may lie on both sides of the lap's seam. From 0.95 to
// 0.05, the place 0.97 moves the right point to 1.05 and gives t = 0.2; the place 0.02 moves the
// left one to -0.05 and gives t = 0.7.
RoadSpeedPoint PointInBetween(float percent, const RoadSpeedPoint& left, const RoadSpeedPoint& right) {
    const float place = std::fmod(percent + 1.0f, 1.0f);
    float low = left.PathPercent;
    float high = right.PathPercent;
    if (high == 0.0f && place != 0.0f) {
        if (high < low) high = 1.0f;
    } else if (high < low) {
        if (place > low)
            high += 1.0f;
        else
            low -= 1.0f;
    }
    const float t = high == low ? 0.0f : Engine::Clamp01((place - low) / (high - low));
    return {place, left.GoodSpeedMult + (right.GoodSpeedMult - left.GoodSpeedMult) * t};
}

float AvgSpeedInBetween(const RoadSpeedPoint& left, const RoadSpeedPoint& right, float segmentLen) {
    // Two that should be at one place may have changed places by a rounding error. That is no way round the whole lap.
    if (std::fabs(left.PathPercent - right.PathPercent) < SmallestGap) return 0.0f;
    const float leftPercent = left.PathPercent > right.PathPercent ? left.PathPercent - 1.0f : left.PathPercent;
    const float distance = right.PathPercent - leftPercent;
    // Catches two close points with the seam between them, such as 0.9999 and 0.0001, which the
    // check above takes for far apart.
    if (distance < SmallestGap) return 0.0f;
    const float mean = (left.GoodSpeedMult + right.GoodSpeedMult) * 0.5f;
    // The pair's share of the average. From 0.95 to 0.05 with a mean of 0.9, in a stretch of 0.4,
    // it is 0.1 * 0.9 / 0.4 = 0.225.
    return distance >= segmentLen ? mean : distance * mean / segmentLen;
}

}

float RoadData::GetSegmentAvgSpeed(float segmentStart, float segmentEnd, float trackLen, float trackStart) const {
    if (trackLen <= 0.0f) {
        Engine::Log::Warning("trackLenMul is 0f or less");
        return 1.0f;
    }
    if (_speedPoints.empty()) {
        Engine::Log::Warning("SpeedPoints is null");
        return 1.0f;
    }
    if (_speedPoints.size() == 1) return _speedPoints.front().GoodSpeedMult;

    const float finish = trackStart + trackLen;
    const float start = trackStart + (finish - trackStart) * Engine::Clamp01(segmentStart);
    // The end may lie past 1 on the spline; the length of the stretch needs it unfolded, so the
    // folded one is passed separately.
    const float end = trackStart + (finish - trackStart) * segmentEnd;
    const std::vector<RoadSpeedPoint> points = GatherSpeedPoints(start, end, std::fmod(end, 1.0f));
    float average = 0.0f;
    for (std::size_t i = 1; i < points.size(); ++i)
        average += AvgSpeedInBetween(points[i - 1], points[i], end - start);
    return average < SlowestAverage ? SlowestAverage : std::min(average, 1.0f);
}

// The points of the stretch, with one of their own at each of its ends.
std::vector<RoadSpeedPoint> RoadData::GatherSpeedPoints(float start, float end, float endClamped) const {
    const int count = int(_speedPoints.size());
    const auto closestLeft = [this](float position) {
        const float percent = std::fmod(position, 1.0f);
        const int index = BinarySearchClosestLeft(percent);
        // A place at or before the first point has its left neighbour at the end of the lap
        // before, which the search one lap further finds.
        return index != -1 ? index : BinarySearchClosestLeft(percent + 1.0f);
    };
    const auto wrap = [count](int index) { return (index + count) % count; };

    const int beforeStart = closestLeft(start);
    const int beforeEnd = closestLeft(end);
    const int startLeft = wrap(beforeStart);
    const int startRight = wrap(beforeStart + 1);
    const int endLeft = wrap(beforeEnd);
    const int endRight = wrap(beforeEnd + 1);

    std::vector<RoadSpeedPoint> points;
    points.reserve(std::size_t(count) + 2);
    points.push_back(
        PointInBetween(start, _speedPoints[std::size_t(startLeft)], _speedPoints[std::size_t(startRight)]));
    // More than half a lap from start to end.
    const bool wraps = std::fabs(start - endClamped) < 0.5f ? start > endClamped : start < endClamped;
    // When both ends lie between the same two points, the interpolated ends are enough, unless the
    // stretch runs round the lap: 0.30 to 1.25 folds to 0.30 and 0.25 and has to pass every point.
    if (startLeft != endLeft || start == end || wraps) {
        int index = startRight;
        points.push_back(_speedPoints[std::size_t(index)]);
        while (index != endLeft) {
            index = wrap(index + 1);
            points.push_back(_speedPoints[std::size_t(index)]);
        }
    }
    points.push_back(PointInBetween(end, _speedPoints[std::size_t(endLeft)], _speedPoints[std::size_t(endRight)]));
    return points;
}

// The last point that lies strictly before the place; -1 when there is none.
int RoadData::BinarySearchClosestLeft(float percent) const {
    // Needs the points in ascending order. Among 0.1, 0.2 and 0.3, the place 0.2 gives index 0, as
    // an equal point does not count as before it.
    return int(std::ranges::lower_bound(_speedPoints, percent, {}, &RoadSpeedPoint::PathPercent) -
               _speedPoints.begin()) -
           1;
}

namespace RoadDataByTrack {

const RoadData* GetRoadData(const Track& track) {
    return GetRoadData(TrackExtensions::AsBaseTrackId(track));
}

const RoadData* GetRoadData(std::string_view baseTrackId) {
    // Built once and not changed afterwards, so the pointers handed out stay valid. The keys only
    // view the ids in the rows.
    static const std::map<std::string_view, RoadData> table = [] {
        std::map<std::string_view, RoadData> roads;
        for (const RoadDataRow& row : RoadDataRows()) {
            std::vector<RoadSpeedPoint> points;
            float percent = row.FirstPercent;
            for (const float speed : row.GoodSpeedMults) {
                points.push_back({percent, speed});
                // Adding up rounds differently from multiplying the index by the step; a change
                // here would shift the race times.
                percent += row.Step;
            }
            roads.emplace(row.BaseTrackId, RoadData(std::move(points), row.SplineLenght));
        }
        return roads;
    }();
    const auto found = table.find(baseTrackId);
    return found == table.end() ? nullptr : &found->second;
}

}

}
