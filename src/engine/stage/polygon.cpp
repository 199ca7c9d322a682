/*
 * Cuts flat outlines into triangles or convex pieces, and sums up the area vector of a polygon in
 * space. The pieces are lists of indices into the caller's points, so no point is added or moved.
 * SplitConvex returns a convex outline whole; otherwise it triangulates and joins neighbours while
 * the result stays convex. Corners have to run in the direction for which Turn is positive at a
 * convex corner, and the results keep that direction.
 */
#include "engine/stage/polygon.h"

#include <numeric>

namespace Engine::Modelling {

namespace {

bool IsInside(Vector2 p, Vector2 a, Vector2 b, Vector2 c) {
    // The slack counts points on an edge as inside, so a triangle that only touches another corner
    // is refused too.
    const float slack = -1e-7f;
    return Turn(a, b, p) > slack && Turn(b, c, p) > slack && Turn(c, a, p) > slack;
}

bool IsConvexOutline(const std::vector<int>& outline, std::span<const Vector2> points) {
    const std::size_t count = outline.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 a = points[std::size_t(outline[i])];
        const Vector2 b = points[std::size_t(outline[(i + 1) % count])];
        const Vector2 c = points[std::size_t(outline[(i + 2) % count])];
        // Corners on a straight line pass. So does an outline of fewer than three points, which
        // SplitConvex therefore returns whole.
        if (Turn(a, b, c) < -1e-7f) return false;
    }
    return true;
}

// Joins two pieces along a shared edge; empty when they share none or the result has a dent.
std::vector<int> Join(const std::vector<int>& a, const std::vector<int>& b, std::span<const Vector2> points) {
    for (std::size_t i = 0; i < a.size(); ++i) {
        const int from = a[i];
        const int to = a[(i + 1) % a.size()];
        for (std::size_t j = 0; j < b.size(); ++j) {
            // Neighbours that run the same way round pass their shared edge in opposite
            // directions.
            if (b[j] != to || b[(j + 1) % b.size()] != from) continue;
            std::vector<int> joined;
            // Starts at the far end of the shared edge and goes all round a, then adds b without
            // the edge's two corners. {0, 1, 2} and {0, 2, 3} share 2-0 and give {0, 1, 2, 3}.
            for (std::size_t k = 1; k <= a.size(); ++k)
                joined.push_back(a[(i + k) % a.size()]);
            for (std::size_t k = 2; k < b.size(); ++k)
                joined.push_back(b[(j + k) % b.size()]);
            return IsConvexOutline(joined, points) ? joined : std::vector<int>{};
        }
    }
    return {};
}

}

// A fan from the first corner. The result stands upright on the polygon and is twice its area
// long: 2 for a unit square. Triangles that turn the other way in a dent subtract themselves.
Vector3 AreaVector(std::span<const Vector3> corners) {
    Vector3 sum;
    for (std::size_t i = 2; i < corners.size(); ++i)
        sum += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
    return sum;
}

// Cuts off one corner after another, the best shaped triangle first.
std::vector<std::array<int, 3>> Triangulate(std::span<const Vector2> points) {
    std::vector<int> left(points.size());
    std::iota(left.begin(), left.end(), 0);
    std::vector<std::array<int, 3>> triangles;
    while (left.size() > 3) {
        const int count = int(left.size());
        int best = -1;
        float bestQuality = -1.0f;
        for (int i = 0; i < count; ++i) {
            const int before = left[std::size_t((i + count - 1) % count)];
            const int at = left[std::size_t(i)];
            const int after = left[std::size_t((i + 1) % count)];
            const Vector2 a = points[std::size_t(before)];
            const Vector2 b = points[std::size_t(at)];
            const Vector2 c = points[std::size_t(after)];
            // The tiny minimum avoids a division by zero where all three points coincide.
            const float longest = std::max({(b - a).SqrLength(), (c - b).SqrLength(), (a - c).SqrLength(), 1e-20f});
            // Independent of the triangle's size: slivers come out near zero and dents below it.
            const float quality = Turn(a, b, c) / longest;
            if (quality <= bestQuality) continue;
            bool isFree = true;
            // An outline may visit the same place twice. Such a twin of a or c would count as
            // inside because of the slack, so it is left out.
            for (const int other : left)
                if (other != before && other != at && other != after && points[std::size_t(other)] != a &&
                    points[std::size_t(other)] != c && IsInside(points[std::size_t(other)], a, b, c))
                    isFree = false;
            if (!isFree) continue;
            best = i;
            bestQuality = quality;
        }
        if (best < 0) best = 0;  // an outline that crosses itself: anything will do
        const int before = left[std::size_t((best + count - 1) % count)];
        const int after = left[std::size_t((best + 1) % count)];
        triangles.push_back({before, left[std::size_t(best)], after});
        // One corner goes in each round, whatever was chosen, so the loop ends.
        left.erase(left.begin() + best);
    }
    if (left.size() == 3) triangles.push_back({left[0], left[1], left[2]});
    return triangles;
}

std::vector<std::vector<int>> SplitConvex(std::span<const Vector2> points) {
    std::vector<int> whole(points.size());
    std::iota(whole.begin(), whole.end(), 0);
    if (IsConvexOutline(whole, points)) return {std::move(whole)};
    std::vector<std::vector<int>> pieces;
    for (const auto& triangle : Triangulate(points))
        pieces.emplace_back(triangle.begin(), triangle.end());
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        for (std::size_t j = i + 1; j < pieces.size();) {
            std::vector<int> joined = Join(pieces[i], pieces[j], points);
            if (joined.empty()) {
                ++j;
                continue;
            }
            pieces[i] = std::move(joined);
            pieces.erase(pieces.begin() + std::ptrdiff_t(j));
            // The grown piece may now fit one that it couldn't join before, so the search begins
            // again behind it.
            j = i + 1;
        }
    }
    return pieces;
}

}
