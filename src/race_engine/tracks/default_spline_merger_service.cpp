/*
 * Joins splines end to end into one. The points of each source are copied in world space, turned
 * about the vertical axis and moved, so that the first lies on the last one so far and is reached
 * from the same side. Sources without points are left out.
 */
#include "race_engine/tracks/default_spline_merger_service.h"

#include "engine/splines/spline_behaviour.h"

namespace Tavren::Services {

using namespace Engine;

namespace {

// Where the curve comes from, seen from the point.
Vector3 Back(const SplinePoint& point) {
    return point.Handle1 - point.Position;
}

}

void DefaultSplineMergerService::Merge(SplineBehaviour& target, const std::vector<const SplineBehaviour*>& sources,
                                       Vector3 startPosition, Vector3 startDirection) {
    std::vector<SplinePoint> merged;
    for (const SplineBehaviour* source : sources) {
        std::vector<SplinePoint> points = source->Points(Space::World);
        if (points.empty()) continue;
        const Vector3 position = merged.empty() ? startPosition : merged.back().Position;
        // Points back along the way, as Back does, and startDirection is used in the same sense.
        const Vector3 direction = merged.empty() ? startDirection : Back(merged.back());

        const Vector3 own = Back(points.front());
        const float side = Cross(own, direction).Y >= 0.0f ? 1.0f : -1.0f;
        // Angle has no sign, so the cross product gives the side: from (0, 0, -1) to (-1, 0, 0)
        // its Y is 1, a turn of +90.
        const Quaternion turn = Quaternion::Euler({0.0f, side * Angle(own, direction), 0.0f});
        const Matrix4 place = Matrix4::Place(position - turn * points.front().Position, turn, Vector3::One());
        for (SplinePoint& point : points)
            point.Transform(place);

        if (!merged.empty()) {
            // The two points that meet become one, which leaves as the second one does.
            merged.back().Type = SplinePointType::SmoothFree;
            // Handle1 stays, so the curve arrives as before. Blocks of 4 and 3 points give 6.
            merged.back().Handle2 = points.front().Handle2;
            points.erase(points.begin());
        }
        merged.insert(merged.end(), points.begin(), points.end());
    }
    target.SetPoints(std::move(merged), Space::World);
}

}
