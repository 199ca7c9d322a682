/*
 * Builds bodies from a few sizes, outlines or points. MakeExtrusion and MakeTube lay out rings of
 * corners and leave the faces to MakeLoft, which joins neighbouring rings with quads; flat ends go
 * through AddPolygon. The faces have the default look, so another has to be set afterwards. Which
 * way they look is settled late: box and hull turn each face away from a point inside, while the
 * others use TurnOutward, which needs faces that agree with one another. RoundOutline makes no
 * body, but an outline with rounded corners.
 */
#include "engine/stage/solid_shapes.h"

#include "engine/stage/polygon.h"

namespace Engine::Modelling {

namespace {

// The look that most of a shape has, for faces that are made inside it.
void AddFace(Solid& solid, std::initializer_list<Vector3> corners) {
    // Takes the corners in the order given and checks neither flatness nor winding, so the callers
    // have to see to both.
    solid.Faces.push_back({corners, {}});
}

}

// The box stands on Y = 0 and is centred in X and Z.
Solid MakeBox(Vector3 size, float bevel) {
    const Vector3 half = size * 0.5f;
    // Stays below half of the shortest side, so that the main faces don't shrink to nothing.
    const float b = std::min({bevel, half.X * 0.98f, half.Y * 0.98f, half.Z * 0.98f});
    Solid solid;
    // One corner of the box, moved in by the bevel on two of the three axes.
    const auto corner = [&](int x, int y, int z, int keep) {
        // The axis named by keep stays at full size. With half 1 and b 0.25, corner(1, 1, 1, 0) is
        // (1, 1.75, 0.75): X keeps its 1, Z loses 0.25, and Y loses as much but is counted from
        // the floor.
        return Vector3{float(x) * (half.X - (keep == 0 ? 0.0f : b)),
                       half.Y + float(y) * (half.Y - (keep == 1 ? 0.0f : b)),
                       float(z) * (half.Z - (keep == 2 ? 0.0f : b))};
    };
    for (const int s : {-1, 1}) {
        AddFace(solid, {corner(s, -1, -1, 0), corner(s, 1, -1, 0), corner(s, 1, 1, 0), corner(s, -1, 1, 0)});
        AddFace(solid, {corner(-1, s, -1, 1), corner(1, s, -1, 1), corner(1, s, 1, 1), corner(-1, s, 1, 1)});
        AddFace(solid, {corner(-1, -1, s, 2), corner(1, -1, s, 2), corner(1, 1, s, 2), corner(-1, 1, s, 2)});
    }
    // The bevel adds 12 strips along the edges and 8 triangles at the corners, 26 faces in all.
    // Without it they would have no area.
    if (b > 0.0f) {
        for (const int s : {-1, 1}) {
            for (const int t : {-1, 1}) {
                AddFace(solid, {corner(s, t, -1, 0), corner(s, t, 1, 0), corner(s, t, 1, 1), corner(s, t, -1, 1)});
                AddFace(solid, {corner(s, -1, t, 0), corner(s, 1, t, 0), corner(s, 1, t, 2), corner(s, -1, t, 2)});
                AddFace(solid, {corner(-1, s, t, 1), corner(1, s, t, 1), corner(1, s, t, 2), corner(-1, s, t, 2)});
                for (const int u : {-1, 1})
                    AddFace(solid, {corner(s, t, u, 0), corner(s, t, u, 1), corner(s, t, u, 2)});
            }
        }
    }
    const Vector3 middle{0.0f, half.Y, 0.0f};
    // The corners above come in no common direction, so each face is turned by itself. This works
    // because the box is convex and its middle lies behind all of its faces.
    for (Face& face : solid.Faces)
        if (Dot(AreaVector(face.Corners), face.Middle() - middle) < 0.0f)
            std::reverse(face.Corners.begin(), face.Corners.end());
    return solid;
}

// Turns the profile about the Y axis, with X as the radius and Y as the height. With isRing the
// last point is joined to the first, so the profile is a closed cross section and needs no caps.
Solid MakeLathe(std::span<const Vector2> profile, int sides, float arc, bool isRing) {
    const bool isWhole = arc >= 360.0f;
    // An open arc needs one more row of points than it has sides, while a whole turn ends where it
    // began.
    const int steps = isWhole ? sides : sides + 1;
    Solid solid;
    // A whole turn with 4 sides has corners at 45, 135, 225 and 315 degrees, so one side is
    // centred on 0, which is along Z. An arc of 90 degrees with 3 sides has them at -45, -15, 15
    // and 45.
    const auto point = [&](std::size_t index, int step) {
        // A flat side, or the middle of the arc, looks ahead.
        const float angle =
            isWhole ? (float(step % sides) + 0.5f) * 360.0f / float(sides) : (float(step) / float(sides) - 0.5f) * arc;
        const float radians = angle * DegToRad;
        return Vector3{profile[index].X * std::sin(radians), profile[index].Y, profile[index].X * std::cos(radians)};
    };
    const std::size_t spans = isRing ? profile.size() : profile.size() - 1;
    for (std::size_t i = 0; i < spans; ++i) {
        const std::size_t next = (i + 1) % profile.size();
        for (int step = 0; step < sides; ++step) {
            Face face;
            // On the axis the points of all steps fall together, so one of the two is left out and
            // the quad becomes a triangle. A span that runs along the axis makes no face.
            const bool startsAtAxis = profile[i].X < 1e-5f;
            const bool endsAtAxis = profile[next].X < 1e-5f;
            if (startsAtAxis && endsAtAxis) continue;
            face.Corners.push_back(point(i, step));
            if (!startsAtAxis) face.Corners.push_back(point(i, step + 1));
            face.Corners.push_back(point(next, step + 1));
            if (!endsAtAxis) face.Corners.push_back(point(next, step));
            solid.Faces.push_back(std::move(face));
        }
    }
    const auto addCap = [&](std::size_t index, bool isTop) {
        // A profile that ends on the axis is closed there already. The cap of an open arc also
        // takes in the axis point, which makes it a wedge.
        if (isRing || profile[index].X < 1e-5f) return;
        std::vector<Vector3> ring;
        if (!isWhole) ring.push_back({0.0f, profile[index].Y, 0.0f});
        for (int step = 0; step < steps; ++step)
            ring.push_back(point(index, step));
        if (!isTop) std::reverse(ring.begin(), ring.end());
        AddPolygon(solid, ring);
    };
    addCap(0, false);
    addCap(profile.size() - 1, true);
    // An open arc shows its cross section at both ends. Where the profile stops short of the axis,
    // a point on the axis closes the outline.
    if (!isWhole) {
        std::vector<Vector3> start;
        std::vector<Vector3> end;
        if (!isRing && profile.front().X > 1e-5f) start.push_back({0.0f, profile.front().Y, 0.0f});
        for (std::size_t i = 0; i < profile.size(); ++i)
            start.push_back(point(i, 0));
        if (!isRing && profile.back().X > 1e-5f) start.push_back({0.0f, profile.back().Y, 0.0f});
        for (std::size_t i = 0; i < start.size(); ++i) {
            // Worked out from start and not from the profile, because start may have axis points
            // added. The order is reversed afterwards so that the two ends look away from each
            // other.
            const float radius = std::sqrt(start[i].X * start[i].X + start[i].Z * start[i].Z);
            const float radians = arc * 0.5f * DegToRad;
            end.push_back({radius * std::sin(radians), start[i].Y, radius * std::cos(radians)});
        }
        std::reverse(end.begin(), end.end());
        AddPolygon(solid, start);
        AddPolygon(solid, end);
    }
    // A profile drawn from top to bottom gives faces that are all inside out, and this turns them.
    solid.TurnOutward();
    return solid;
}

// Starts with 20 triangles and cuts each into four per round, so a detail of 2 gives 320. The ball
// is centred on the origin, unlike the box, which stands on it.
Solid MakeBall(Vector3 size, int detail) {
    const float g = 1.61803398875f;
    std::vector<Vector3> corners{{-1, g, 0},  {1, g, 0},  {-1, -g, 0}, {1, -g, 0}, {0, -1, g},  {0, 1, g},
                                 {0, -1, -g}, {0, 1, -g}, {g, 0, -1},  {g, 0, 1},  {-g, 0, -1}, {-g, 0, 1}};
    std::vector<std::array<int, 3>> triangles{{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                                              {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                              {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                                              {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
    for (Vector3& corner : corners)
        corner = Unit(corner);
    for (int round = 0; round < detail; ++round) {
        // Lets the two triangles at an edge share its middle. The smaller index comes first in the
        // key, so both find the same corner whichever way they run along the edge.
        std::map<std::pair<int, int>, int> middles;
        const auto middle = [&](int a, int b) {
            const auto [found, isNew] = middles.try_emplace({std::min(a, b), std::max(a, b)}, int(corners.size()));
            // Unit moves the middle out onto the sphere; otherwise the finer triangles would lie
            // flat in the old one.
            if (isNew) corners.push_back(Unit(corners[std::size_t(a)] + corners[std::size_t(b)]));
            return found->second;
        };
        std::vector<std::array<int, 3>> finer;
        for (const auto& [a, b, c] : triangles) {
            const int ab = middle(a, b);
            const int bc = middle(b, c);
            const int ca = middle(c, a);
            finer.insert(finer.end(), {{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}});
        }
        triangles = std::move(finer);
    }
    Solid solid;
    for (const auto& [a, b, c] : triangles)
        AddFace(solid, {Scale(corners[std::size_t(a)], size * 0.5f), Scale(corners[std::size_t(b)], size * 0.5f),
                        Scale(corners[std::size_t(c)], size * 0.5f)});
    solid.TurnOutward();
    return solid;
}

namespace {
// Each corner moved in by the same distance from both of its edges.
std::vector<Vector2> Inset(std::span<const Vector2> outline, float distance) {
    // Twice the signed area. Its sign tells which way the outline goes and so which side of an
    // edge is inward, so either direction will do.
    float area = 0.0f;
    const std::size_t count = outline.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 a = outline[i];
        const Vector2 b = outline[(i + 1) % count];
        area += a.X * b.Y - a.Y * b.X;
    }
    const float side = area > 0.0f ? 1.0f : -1.0f;
    std::vector<Vector2> inset;
    for (std::size_t i = 0; i < count; ++i) {
        const auto inward = [&](Vector2 from, Vector2 to) {
            const Vector2 edge = to - from;
            const float length = edge.Length();
            return length > 1e-7f ? Vector2{-edge.Y, edge.X} * (side / length) : Vector2{};
        };
        const Vector2 before = inward(outline[(i + count - 1) % count], outline[i]);
        const Vector2 after = inward(outline[i], outline[(i + 1) % count]);
        const Vector2 sum = before + after;
        // For normals (1, 0) and (0, 1) the sum has a square length of 2 and the scale is 1, so
        // the corner moves by the distance along both. The limit of 0.3 holds the move to about
        // 2.6 times the distance.
        const float scale = std::max(sum.SqrLength() * 0.5f, 0.3f);  // sharp corners don't run away
        inset.push_back(outline[i] + sum * (distance / scale));
    }
    return inset;
}
}

Solid MakeExtrusion(std::span<const Vector2> outline, float depth, float bevel) {
    const float half = depth * 0.5f;
    // Less than half the depth, so that the two middle rings stay apart and in order.
    bevel = std::min(bevel, half * 0.98f);
    std::vector<std::vector<Vector3>> rings;
    const auto add = [&](std::span<const Vector2> points, float z) {
        std::vector<Vector3> ring;
        for (const Vector2 point : points)
            ring.emplace_back(point, z);
        rings.push_back(std::move(ring));
    };
    const std::vector<Vector2> inner = bevel > 0.0f ? Inset(outline, bevel) : std::vector<Vector2>{};
    if (bevel > 0.0f) add(inner, -half);
    add(outline, -half + bevel);
    add(outline, half - bevel);
    if (bevel > 0.0f) add(inner, half);
    return MakeLoft(rings, false);
}

// Corner j of a ring is joined to corner j of the next, so the rings need equally many corners,
// and there must be at least one ring. The quads may come out bent, which is left to Flatten.
Solid MakeLoft(const std::vector<std::vector<Vector3>>& rings, bool isClosed, bool hasCaps) {
    Solid solid;
    const std::size_t spans = isClosed ? rings.size() : rings.size() - 1;
    for (std::size_t i = 0; i < spans; ++i) {
        const auto& ring = rings[i];
        const auto& next = rings[(i + 1) % rings.size()];
        for (std::size_t j = 0; j < ring.size(); ++j) {
            const std::size_t k = (j + 1) % ring.size();
            Face face{{ring[j], ring[k], next[k], next[j]}, {}};
            // Where rings touch, equal corners are taken out. One pair that falls together leaves
            // a triangle, two leave no face.
            const auto end = std::unique(face.Corners.begin(), face.Corners.end());
            face.Corners.erase(end, face.Corners.end());
            while (face.Corners.size() > 1 && face.Corners.front() == face.Corners.back())
                face.Corners.pop_back();
            if (face.Corners.size() > 2) solid.Faces.push_back(std::move(face));
        }
    }
    if (!isClosed && hasCaps) {
        // Reversed, so that the first cap looks away from the last one.
        std::vector<Vector3> first(rings.front().rbegin(), rings.front().rend());
        AddPolygon(solid, first);
        AddPolygon(solid, rings.back());
    }
    solid.TurnOutward();
    return solid;
}

// Starts from four points that span a volume and takes in the others one by one. Fewer than four
// points, or points in one plane, give an empty solid. Flat sides stay divided into triangles.
Solid MakeHull(std::span<const Vector3> points) {
    Solid solid;
    if (points.size() < 4) return solid;
    Bounds box;
    for (const Vector3 point : points)
        box.Add(point);
    // Grows with the size of the cloud: a diagonal of 10 gives 1e-4. A point that stands out by no
    // more than this is passed over.
    const float slack = std::max(box.Size().Length() * 1e-5f, 1e-7f);

    // Two far points, the one farthest from their line, the one farthest from their plane.
    const auto farthest = [&](auto measure) {
        std::size_t best = 0;
        for (std::size_t i = 1; i < points.size(); ++i)
            if (measure(points[i]) > measure(points[best])) best = i;
        return points[best];
    };
    const Vector3 a = farthest([&](Vector3 p) { return (p - box.Center()).SqrLength(); });
    const Vector3 b = farthest([&](Vector3 p) { return (p - a).SqrLength(); });
    const Vector3 c = farthest([&](Vector3 p) { return Cross(b - a, p - a).SqrLength(); });
    const Vector3 normal = Unit(Cross(b - a, c - a));
    const Vector3 d = farthest([&](Vector3 p) { return std::fabs(Dot(normal, p - a)); });
    if (std::fabs(Dot(normal, d - a)) <= slack) return solid;  // all in one plane

    struct Triangle {
        Vector3 Corner[3];
        Vector3 Normal;
    };
    std::vector<Triangle> triangles;
    // Lies between the first four points and stays inside while the hull grows, so add can use it
    // to turn each new triangle outward.
    const Vector3 inside = (a + b + c + d) * 0.25f;
    const auto add = [&](Vector3 x, Vector3 y, Vector3 z) {
        Vector3 up = Unit(Cross(y - x, z - x));
        if (Dot(up, inside - x) > 0.0f) {
            std::swap(y, z);
            up = -up;
        }
        triangles.push_back({{x, y, z}, up});
    };
    add(a, b, c);
    add(a, b, d);
    add(a, c, d);
    add(b, c, d);
    for (const Vector3 point : points) {
        std::vector<std::pair<Vector3, Vector3>> rim;
        std::vector<Triangle> hidden;
        // Triangles that don't see the point are kept. The others give way, and their edges gather
        // in rim, where those shared by two of them cancel out, so the border of the gap is left.
        for (const Triangle& triangle : triangles) {
            if (Dot(triangle.Normal, point - triangle.Corner[0]) <= slack) {
                hidden.push_back(triangle);
                continue;
            }
            for (int i = 0; i < 3; ++i) {
                const std::pair edge{triangle.Corner[i], triangle.Corner[(i + 1) % 3]};
                // An edge between two faces that are both seen comes in both directions.
                const auto twin = std::find(rim.begin(), rim.end(), std::pair{edge.second, edge.first});
                if (twin == rim.end())
                    rim.push_back(edge);
                else
                    rim.erase(twin);
            }
        }
        // No triangle sees the point, so it lies in or on the hull and the triangles must stay as
        // they are.
        if (rim.empty()) continue;
        triangles = std::move(hidden);
        for (const auto& [from, to] : rim)
            add(from, to, point);
    }
    for (const Triangle& triangle : triangles)
        AddFace(solid, {triangle.Corner[0], triangle.Corner[1], triangle.Corner[2]});
    return solid;
}

// Puts a ring around each point of the path, square to the mean direction there. With fewer radii
// than points the last one holds for the rest, so at least one is needed.
Solid MakeTube(std::span<const Vector3> path, std::span<const float> radii, int sides, bool isClosed) {
    std::vector<std::vector<Vector3>> rings;
    const std::size_t count = path.size();
    Vector3 across;
    for (std::size_t i = 0; i < count; ++i) {
        // At an open end the point stands in for its missing neighbour. That direction becomes
        // zero, and the other one alone sets the way.
        const Vector3 before = i > 0 ? path[i - 1] : isClosed ? path[count - 1] : path[i];
        const Vector3 after = i + 1 < count ? path[i + 1] : isClosed ? path[0] : path[i];
        const Vector3 in = Unit(path[i] - before);
        const Vector3 out = Unit(after - path[i]);
        const Vector3 way = Unit(in + out);
        // Carried along from ring to ring, so that the tube doesn't twist.
        if (i == 0) across = Cross(std::fabs(way.Y) < 0.9f ? Vector3::Up() : Vector3::Forward(), way);
        // Takes from the last ring's direction what points along the new way, so that it turns no
        // more than the path demands.
        across = Unit(ProjectOnPlane(across, way));
        const Vector3 up = Cross(way, across);
        const float radius = radii[std::min(i, radii.size() - 1)];
        // At a bend the ring gets longer, so that the tube keeps its thickness.
        const Vector3 bend = Unit(out - in);
        // The cosine of half the turn. At a right angle it is 0.707, and the ring is stretched
        // 1.41 times along the bend. The limit of 0.35 holds this to about 2.86 times in sharper
        // turns.
        const float cosine = std::max(Dot(way, in == Vector3{} ? out : in), 0.35f);
        std::vector<Vector3> ring;
        for (int side = 0; side < sides; ++side) {
            const float radians = (float(side) + 0.5f) * 2.0f * Pi / float(sides);
            Vector3 offset = (across * std::cos(radians) + up * std::sin(radians)) * radius;
            offset += bend * (Dot(offset, bend) * (1.0f / cosine - 1.0f));
            ring.push_back(path[i] + offset);
        }
        rings.push_back(std::move(ring));
    }
    return MakeLoft(rings, isClosed);
}

// X and Y are the place of a corner and Z is its radius; with zero or less it stays sharp. A
// rounded corner becomes steps + 1 points, so steps must be above zero.
std::vector<Vector2> RoundOutline(std::span<const Vector3> outline, int steps) {
    std::vector<Vector2> rounded;
    const std::size_t count = outline.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 corner = outline[i].XY();
        const Vector2 toBefore = outline[(i + count - 1) % count].XY() - corner;
        const Vector2 toAfter = outline[(i + 1) % count].XY() - corner;
        const float lengthBefore = toBefore.Length();
        const float lengthAfter = toAfter.Length();
        if (outline[i].Z <= 0.0f || lengthBefore < 1e-6f || lengthAfter < 1e-6f) {
            rounded.push_back(corner);
            continue;
        }
        const Vector2 before = toBefore / lengthBefore;
        const Vector2 after = toAfter / lengthAfter;
        const float cosine = Clamp(before.X * after.X + before.Y * after.Y, -1.0f, 1.0f);
        const float half = std::acos(cosine) * 0.5f;
        // The edges are nearly in line here, more than about 176 degrees apart, where the tangent
        // grows without limit.
        if (half > Pi * 0.49f) {
            rounded.push_back(corner);
            continue;
        }
        // The arc touches both edges, and neither arc of an edge takes more than its half.
        const float reach = std::min({outline[i].Z / std::tan(half), lengthBefore * 0.499f, lengthAfter * 0.499f});
        // Worked back from the reach, which short edges may have cut down. At a right angle the
        // tangent is 1, so a radius of 1 between edges of length 1 becomes 0.499.
        const float radius = reach * std::tan(half);
        const Vector2 bisector = before + after;
        // The centre lies on the bisector at radius / sin(half), which is 1.41 times the radius at
        // a right angle.
        const Vector2 center = corner + bisector * (radius / std::sin(half) / bisector.Length());
        const Vector2 start = corner + before * reach - center;
        const Vector2 end = corner + after * reach - center;
        const float from = std::atan2(start.Y, start.X);
        float turn = std::atan2(end.Y, end.X) - from;
        // Takes the short way round where the angle jumps between Pi and -Pi. From 170 to -170
        // degrees the difference is -340, which becomes 20.
        if (turn > Pi) turn -= 2.0f * Pi;
        if (turn < -Pi) turn += 2.0f * Pi;
        for (int step = 0; step <= steps; ++step) {
            const float angle = from + turn * float(step) / float(steps);
            rounded.push_back(center + Vector2{std::cos(angle), std::sin(angle)} * radius);
        }
    }
    return rounded;
}

}
