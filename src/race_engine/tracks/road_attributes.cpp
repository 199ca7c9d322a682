/*
 * Reads lists keyed by place on a closed road from template text, looks values up in them and
 * mirrors them for driving the other way. The lookups need their list in ascending order of place.
 * Parsing keeps the order of the text and does not sort, so templates must give places in that
 * order; the reversals sort again, since mirroring turns the order round.
 */
#include "race_engine/tracks/road_attributes.h"

#include "engine/core/error.h"
#include "engine/core/text.h"
#include "race_engine/tracks/track_elements.h"

namespace Tavren::Services {

BEHAVIOUR(RoadAttributes)

using namespace Engine;

namespace {

template <class Point>
float ValueAt(const std::vector<Point>& points, float percent, float Point::* place, float Point::* value) {
    if (points.empty()) throw InvalidOperationException("The road has no points to follow.");
    // The first point beyond percent is the target; past the last point it is the first one, and
    // before the first point the last one is the origin. With points at 0.1 and 0.6 and percent
    // 0.85, the way from 0.6 to 0.1 is Repeat(-0.5) = 0.5 long and 0.25 of it is done, so the
    // result is halfway.
    const auto next = std::ranges::upper_bound(points, percent, {}, place);
    const Point& to = next == points.end() ? points.front() : *next;
    const Point& from = next == points.begin() ? points.back() : *(next - 1);
    const float length = Repeat(to.*place - from.*place, 1.0f);
    // A lone point is its own neighbour on both sides, which makes the length zero; its value is
    // returned without dividing.
    return length > 0.0f ? Lerp(from.*value, to.*value, Repeat(percent - from.*place, 1.0f) / length) : to.*value;
}

// Pairs of a place and something else.
template <class Read>
void ParsePairs(std::string_view text, Read read) {
    for (const std::string& pair : Split(text, ',')) {
        const std::string_view trimmed = Trim(pair);
        const std::size_t blank = trimmed.find(' ');
        const std::optional<double> place = ParseNumber(trimmed.substr(0, blank));
        // The order of the tests matters: a place without a blank still parses as a number, and
        // must be turned away before substr is called with npos.
        if (!place || blank == std::string_view::npos || !read(float(*place), Trim(trimmed.substr(blank))))
            throw FormatException("'" + std::string(trimmed) + "' is not a place with its value.");
    }
}

}

float RoadSpeed::GetSpeedMultByPercent(float percent) const {
    return ValueAt(SpeedPoints, percent, &Point::PathPercent, &Point::GoodSpeedMult);
}

void RoadSpeed::Reverse() {
    for (Point& point : SpeedPoints)
        point.PathPercent = Repeat(1.0f - point.PathPercent, 1.0f);
    // Mirroring 0.2 and 0.7 gives 0.8 and 0.3, so the order has to be restored for the lookup.
    std::ranges::sort(SpeedPoints, {}, &Point::PathPercent);
}

float RoadBestPath::GetXByPercent(float percent) const {
    return ValueAt(PathInfos, percent, &Point::Percent, &Point::Offset);
}

bool RoadLimits::SetRoadLimit(float percent, int& limitSegmentIndex) const {
    // The last start at or before percent wins. If there is none, the index keeps the value that
    // the caller gave it.
    for (std::size_t i = 0; i < RoadLimitSegments.size(); ++i)
        if (RoadLimitSegments[i].SegmentStartPercent <= percent) limitSegmentIndex = int(i);
    return !RoadLimitSegments.empty();
}

bool RoadLimits::UpdateRoadLimit(int& limitSegmentIndex, int& limitSegmentLaps, float& nextLimitPercent) const {
    // Read before the index moves on. With starts 0 and 0.4, index 1 and lap 0, this returns the
    // second segment's flag and leaves index 0, lap 1 and a next limit at 1.0.
    const bool isActive = RoadLimitSegments.at(std::size_t(limitSegmentIndex)).LimitActive;
    if (++limitSegmentIndex == int(RoadLimitSegments.size())) {
        limitSegmentIndex = 0;
        ++limitSegmentLaps;
    }
    nextLimitPercent = RoadLimitSegments[std::size_t(limitSegmentIndex)].SegmentStartPercent + float(limitSegmentLaps);
    return isActive;
}

bool RoadLimits::IsNarrowAt(float percent) const {
    if (RoadLimitSegments.empty()) return false;
    const auto next =
        std::ranges::upper_bound(RoadLimitSegments, Repeat(percent, 1.0f), {}, &Segment::SegmentStartPercent);
    // Before the first start, the last segment still holds, as it runs on through the seam.
    return next == RoadLimitSegments.begin() ? RoadLimitSegments.back().LimitActive : std::prev(next)->LimitActive;
}

void RoadLimits::ReverseRoadLimits() {
    // Each begins where it ended before.
    std::vector<Segment> reversed;
    for (std::size_t i = 0; i < RoadLimitSegments.size(); ++i) {
        // Starts 0 true and 0.4 false become 0 false and 0.6 true.
        const float end = RoadLimitSegments[(i + 1) % RoadLimitSegments.size()].SegmentStartPercent;
        reversed.push_back({Repeat(1.0f - end, 1.0f), RoadLimitSegments[i].LimitActive});
    }
    std::ranges::sort(reversed, {}, &Segment::SegmentStartPercent);
    RoadLimitSegments = std::move(reversed);
}

void ParseValue(std::string_view text, RoadSpeed& speed) {
    speed.SpeedPoints.clear();
    ParsePairs(text, [&speed](float place, std::string_view value) {
        const std::optional<double> mult = ParseNumber(value);
        if (mult) speed.SpeedPoints.push_back({place, float(*mult)});
        return mult.has_value();
    });
}

void ParseValue(std::string_view text, RoadBestPath& path) {
    path.PathInfos.clear();
    ParsePairs(text, [&path](float place, std::string_view value) {
        const std::optional<double> offset = ParseNumber(value);
        if (offset) path.PathInfos.push_back({place, float(*offset)});
        return offset.has_value();
    });
}

void ParseValue(std::string_view text, RoadLimits& limits) {
    limits.RoadLimitSegments.clear();
    ParsePairs(text, [&limits](float place, std::string_view value) {
        limits.RoadLimitSegments.push_back({place, value == "true"});
        return value == "true" || value == "false";
    });
}

}
