#include "engine/stage/solid.h"

#include <numeric>

namespace Engine::Modelling {

namespace {

constexpr float Thickness = 1e-5f;  // of a plane, in model units

Vector3 AreaVector(std::span<const Vector3> corners) {
    Vector3 sum;
    for (std::size_t i = 2; i < corners.size(); ++i)
        sum += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
    return sum;
}

Vector3 Unit(Vector3 vector) {
    const float length = vector.Length();
    return length > 1e-12f ? vector / length : Vector3{};
}

// Two directions that make a flat coordinate system in which the corners go counterclockwise around the normal.
struct Flat {
    Vector3 Across;
    Vector3 Along;

    explicit Flat(Vector3 normal) {
        Across = Unit(Cross(std::fabs(normal.Y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
        Along = Cross(normal, Across);
    }
    Vector2 operator()(Vector3 point) const { return {Dot(Across, point), Dot(Along, point)}; }
};

float Turn(Vector2 a, Vector2 b, Vector2 c) {
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

bool IsInside(Vector2 p, Vector2 a, Vector2 b, Vector2 c) {
    const float slack = -1e-7f;
    return Turn(a, b, p) > slack && Turn(b, c, p) > slack && Turn(c, a, p) > slack;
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
            const float longest = std::max({(b - a).SqrLength(), (c - b).SqrLength(), (a - c).SqrLength(), 1e-20f});
            const float quality = Turn(a, b, c) / longest;
            if (quality <= bestQuality) continue;
            bool isFree = true;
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
        left.erase(left.begin() + best);
    }
    if (left.size() == 3) triangles.push_back({left[0], left[1], left[2]});
    return triangles;
}

bool IsConvexOutline(const std::vector<int>& outline, std::span<const Vector2> points) {
    const std::size_t count = outline.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 a = points[std::size_t(outline[i])];
        const Vector2 b = points[std::size_t(outline[(i + 1) % count])];
        const Vector2 c = points[std::size_t(outline[(i + 2) % count])];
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
            if (b[j] != to || b[(j + 1) % b.size()] != from) continue;
            std::vector<int> joined;
            for (std::size_t k = 1; k <= a.size(); ++k)
                joined.push_back(a[(i + k) % a.size()]);
            for (std::size_t k = 2; k < b.size(); ++k)
                joined.push_back(b[(j + k) % b.size()]);
            return IsConvexOutline(joined, points) ? joined : std::vector<int>{};
        }
    }
    return {};
}

bool IsFlat(const Face& face, Vector3 normal, float slack) {
    const float distance = Dot(normal, face.Corners[0]);
    for (const Vector3 corner : face.Corners)
        if (std::fabs(Dot(normal, corner) - distance) > slack) return false;
    return true;
}

// Bent faces become flat ones. A bent quad folds outward, which looks the same on both sides of a car.
void Flatten(Solid& solid, float slack) {
    std::vector<Face> flat;
    flat.reserve(solid.Faces.size());
    for (Face& face : solid.Faces) {
        const Vector3 normal = face.Normal();
        if (normal == Vector3{}) continue;
        if (face.Corners.size() == 3 || IsFlat(face, normal, slack)) {
            flat.push_back(std::move(face));
            continue;
        }
        const auto add = [&](int a, int b, int c) {
            flat.push_back({{face.Corners[std::size_t(a)], face.Corners[std::size_t(b)], face.Corners[std::size_t(c)]},
                            face.Look});
        };
        if (face.Corners.size() == 4) {
            const auto& c = face.Corners;
            const bool foldsOut = Dot(Cross(c[1] - c[0], c[2] - c[0]), c[3] - c[0]) < 0.0f;
            if (foldsOut) {
                add(0, 1, 2);
                add(0, 2, 3);
            } else {
                add(1, 2, 3);
                add(1, 3, 0);
            }
            continue;
        }
        const Flat project(normal);
        std::vector<Vector2> points;
        for (const Vector3 corner : face.Corners)
            points.push_back(project(corner));
        for (const auto& [a, b, c] : Triangulate(points))
            add(a, b, c);
    }
    solid.Faces = std::move(flat);
}

bool ComesBefore(Vector3 a, Vector3 b) {
    if (a.X != b.X) return a.X < b.X;
    if (a.Y != b.Y) return a.Y < b.Y;
    return a.Z < b.Z;
}

enum class Side { On, Above, Below, Both };

// Parts above and below the plane. A face that lies in the plane gives neither.
Side Split(const Face& face, const Plane& plane, Face* above, Face* below) {
    std::vector<float> heights;
    heights.reserve(face.Corners.size());
    bool isAbove = false;
    bool isBelow = false;
    for (const Vector3 corner : face.Corners) {
        const float height = plane.Above(corner);
        heights.push_back(height);
        isAbove |= height > Thickness;
        isBelow |= height < -Thickness;
    }
    if (!isAbove && !isBelow) return Side::On;
    if (!isBelow) return Side::Above;
    if (!isAbove) return Side::Below;
    above->Look = below->Look = face.Look;
    above->Corners.clear();
    below->Corners.clear();
    for (std::size_t i = 0; i < face.Corners.size(); ++i) {
        const std::size_t next = (i + 1) % face.Corners.size();
        const float height = heights[i];
        const float nextHeight = heights[next];
        if (height >= -Thickness) above->Corners.push_back(face.Corners[i]);
        if (height <= Thickness) below->Corners.push_back(face.Corners[i]);
        if ((height > Thickness && nextHeight < -Thickness) || (height < -Thickness && nextHeight > Thickness)) {
            // Always worked out in the same direction, so that neighbours get the very same corner.
            Vector3 a = face.Corners[i];
            Vector3 b = face.Corners[next];
            float heightA = height;
            float heightB = nextHeight;
            if (ComesBefore(b, a)) {
                std::swap(a, b);
                std::swap(heightA, heightB);
            }
            const Vector3 between = a + (b - a) * (heightA / (heightA - heightB));
            above->Corners.push_back(between);
            below->Corners.push_back(between);
        }
    }
    return Side::Both;
}

Plane PlaneOf(const Face& face) {
    const Vector3 normal = face.Normal();
    return {normal, Dot(normal, face.Middle())};
}

// Divides space along the faces of a body, to tell inside from outside.
class SpaceTree {
public:
    explicit SpaceTree(std::vector<Face> faces) { _root = Build(std::move(faces)); }

    std::vector<Face> Inside(const Face& face) const {
        std::vector<Face> kept;
        bool lostSome = false;
        Collect(_root, face, kept, lostSome);
        if (!lostSome && !kept.empty()) return {face};
        return kept;
    }

private:
    struct Node {
        Plane Wall;
        int Above = -1;
        int Below = -1;
    };

    int Build(std::vector<Face> faces) {
        if (faces.empty()) return -1;
        const int index = int(_nodes.size());
        const Plane wall = PlaneOf(faces[faces.size() / 2]);
        faces.erase(faces.begin() + std::ptrdiff_t(faces.size() / 2));
        _nodes.push_back({wall});
        std::vector<Face> above;
        std::vector<Face> below;
        for (Face& face : faces) {
            Face front;
            Face back;
            switch (Split(face, wall, &front, &back)) {
                case Side::On:
                    break;
                case Side::Above:
                    above.push_back(std::move(face));
                    break;
                case Side::Below:
                    below.push_back(std::move(face));
                    break;
                case Side::Both:
                    above.push_back(std::move(front));
                    below.push_back(std::move(back));
                    break;
            }
        }
        faces.clear();
        const int aboveIndex = Build(std::move(above));
        const int belowIndex = Build(std::move(below));
        _nodes[std::size_t(index)].Above = aboveIndex;
        _nodes[std::size_t(index)].Below = belowIndex;
        return index;
    }

    void Collect(int at, const Face& face, std::vector<Face>& kept, bool& lostSome) const {
        const Node& node = _nodes[std::size_t(at)];
        const auto goAbove = [&](const Face& part) {
            if (node.Above < 0)
                lostSome = true;
            else
                Collect(node.Above, part, kept, lostSome);
        };
        const auto goBelow = [&](const Face& part) {
            if (node.Below < 0)
                kept.push_back(part);
            else
                Collect(node.Below, part, kept, lostSome);
        };
        Face front;
        Face back;
        switch (Split(face, node.Wall, &front, &back)) {
            case Side::On:
            case Side::Above:
                goAbove(face);
                break;
            case Side::Below:
                goBelow(face);
                break;
            case Side::Both:
                goAbove(front);
                goBelow(back);
                break;
        }
    }

    std::vector<Node> _nodes;
    int _root = -1;
};

// Puts the corners that lie on a neighbour's edge into that edge too, so that no light shines through between them.
void CloseSeams(Solid& solid) {
    std::vector<Vector3> corners;
    for (const Face& face : solid.Faces)
        corners.insert(corners.end(), face.Corners.begin(), face.Corners.end());
    std::sort(corners.begin(), corners.end(), ComesBefore);
    corners.erase(std::unique(corners.begin(), corners.end()), corners.end());
    for (Face& face : solid.Faces) {
        std::vector<Vector3> closed;
        for (std::size_t i = 0; i < face.Corners.size(); ++i) {
            const Vector3 a = face.Corners[i];
            const Vector3 b = face.Corners[(i + 1) % face.Corners.size()];
            closed.push_back(a);
            const Vector3 edge = b - a;
            const float length = edge.Length();
            if (length < 1e-4f) continue;
            const float low = std::min(a.X, b.X) - 1e-4f;
            const float high = std::max(a.X, b.X) + 1e-4f;
            std::vector<std::pair<float, Vector3>> between;
            for (auto at = std::lower_bound(corners.begin(), corners.end(), Vector3{low, -1e30f, -1e30f}, ComesBefore);
                 at != corners.end() && at->X <= high; ++at) {
                const float along = Dot(*at - a, edge) / (length * length);
                if (along * length < 1e-4f || (1.0f - along) * length < 1e-4f) continue;
                if ((a + edge * along - *at).SqrLength() < 1e-9f) between.emplace_back(along, *at);
            }
            std::sort(between.begin(), between.end(), [](const auto& x, const auto& y) { return x.first < y.first; });
            for (const auto& [along, corner] : between)
                closed.push_back(corner);
        }
        face.Corners = std::move(closed);
    }
}

// The look that most of a shape has, for faces that are made inside it.
void AddFace(Solid& solid, std::initializer_list<Vector3> corners) {
    solid.Faces.push_back({corners, {}});
}

}

Vector3 Face::Normal() const {
    return Unit(AreaVector(Corners));
}

Vector3 Face::Middle() const {
    Vector3 sum;
    for (const Vector3 corner : Corners)
        sum += corner;
    return Corners.empty() ? sum : sum / float(Corners.size());
}

void Solid::Transform(const Matrix4& matrix) {
    const auto& m = matrix.M;
    const Vector3 x{m[0], m[1], m[2]};
    const Vector3 y{m[4], m[5], m[6]};
    const Vector3 z{m[8], m[9], m[10]};
    const bool isMirrored = Dot(x, Cross(y, z)) < 0.0f;
    for (Face& face : Faces) {
        for (Vector3& corner : face.Corners)
            corner = matrix.Point(corner);
        if (isMirrored) std::reverse(face.Corners.begin(), face.Corners.end());
    }
}

Bounds Solid::Box() const {
    Bounds box;
    for (const Face& face : Faces)
        for (const Vector3 corner : face.Corners)
            box.Add(corner);
    return box;
}

float Solid::Volume() const {
    float sum = 0.0f;
    for (const Face& face : Faces)
        for (std::size_t i = 2; i < face.Corners.size(); ++i)
            sum += Dot(face.Corners[0], Cross(face.Corners[i - 1], face.Corners[i]));
    return sum / 6.0f;
}

void Solid::TurnOutward() {
    if (Volume() >= 0.0f) return;
    for (Face& face : Faces)
        std::reverse(face.Corners.begin(), face.Corners.end());
}

bool Solid::IsConvex() const {
    for (const Face& face : Faces) {
        const Plane plane = PlaneOf(face);
        for (const Face& other : Faces)
            for (const Vector3 corner : other.Corners)
                if (plane.Above(corner) > 1e-3f) return false;
    }
    return true;
}

void Solid::SetLook(const Modelling::Look& look) {
    for (Face& face : Faces)
        face.Look = look;
}

void Solid::Crease(const Plane& plane) {
    std::vector<Face> faces;
    faces.reserve(Faces.size());
    for (Face& face : Faces) {
        Face above;
        Face below;
        if (Split(face, plane, &above, &below) == Side::Both) {
            faces.push_back(std::move(above));
            faces.push_back(std::move(below));
        } else {
            faces.push_back(std::move(face));
        }
    }
    Faces = std::move(faces);
}

void AddPolygon(Solid& solid, std::span<const Vector3> drawn) {
    std::vector<Vector3> outline;
    for (const Vector3 corner : drawn)
        if (outline.empty() || (corner - outline.back()).SqrLength() > 1e-10f) outline.push_back(corner);
    while (outline.size() > 1 && (outline.front() - outline.back()).SqrLength() <= 1e-10f)
        outline.pop_back();
    const Vector3 normal = Unit(AreaVector(outline));
    if (normal == Vector3{}) return;
    const Flat project(normal);
    std::vector<Vector2> points;
    for (const Vector3 corner : outline)
        points.push_back(project(corner));
    std::vector<std::vector<int>> pieces;
    std::vector<int> whole(outline.size());
    std::iota(whole.begin(), whole.end(), 0);
    if (IsConvexOutline(whole, points)) {
        pieces.push_back(std::move(whole));
    } else {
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
                j = i + 1;
            }
        }
    }
    for (const std::vector<int>& piece : pieces) {
        Face face;
        for (const int index : piece)
            face.Corners.push_back(outline[std::size_t(index)]);
        solid.Faces.push_back(std::move(face));
    }
}

Solid MakeBox(Vector3 size, float bevel) {
    const Vector3 half = size * 0.5f;
    const float b = std::min({bevel, half.X * 0.98f, half.Y * 0.98f, half.Z * 0.98f});
    Solid solid;
    // One corner of the box, moved in by the bevel on two of the three axes.
    const auto corner = [&](int x, int y, int z, int keep) {
        return Vector3{float(x) * (half.X - (keep == 0 ? 0.0f : b)),
                       half.Y + float(y) * (half.Y - (keep == 1 ? 0.0f : b)),
                       float(z) * (half.Z - (keep == 2 ? 0.0f : b))};
    };
    for (const int s : {-1, 1}) {
        AddFace(solid, {corner(s, -1, -1, 0), corner(s, 1, -1, 0), corner(s, 1, 1, 0), corner(s, -1, 1, 0)});
        AddFace(solid, {corner(-1, s, -1, 1), corner(1, s, -1, 1), corner(1, s, 1, 1), corner(-1, s, 1, 1)});
        AddFace(solid, {corner(-1, -1, s, 2), corner(1, -1, s, 2), corner(1, 1, s, 2), corner(-1, 1, s, 2)});
    }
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
    for (Face& face : solid.Faces)
        if (Dot(AreaVector(face.Corners), face.Middle() - middle) < 0.0f)
            std::reverse(face.Corners.begin(), face.Corners.end());
    return solid;
}

Solid MakeLathe(std::span<const Vector2> profile, int sides, float arc, bool isRing) {
    const bool isWhole = arc >= 360.0f;
    const int steps = isWhole ? sides : sides + 1;
    Solid solid;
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
    if (!isWhole) {
        std::vector<Vector3> start;
        std::vector<Vector3> end;
        if (!isRing && profile.front().X > 1e-5f) start.push_back({0.0f, profile.front().Y, 0.0f});
        for (std::size_t i = 0; i < profile.size(); ++i)
            start.push_back(point(i, 0));
        if (!isRing && profile.back().X > 1e-5f) start.push_back({0.0f, profile.back().Y, 0.0f});
        for (std::size_t i = 0; i < start.size(); ++i) {
            const float radius = std::sqrt(start[i].X * start[i].X + start[i].Z * start[i].Z);
            const float radians = arc * 0.5f * DegToRad;
            end.push_back({radius * std::sin(radians), start[i].Y, radius * std::cos(radians)});
        }
        std::reverse(end.begin(), end.end());
        AddPolygon(solid, start);
        AddPolygon(solid, end);
    }
    solid.TurnOutward();
    return solid;
}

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
        std::map<std::pair<int, int>, int> middles;
        const auto middle = [&](int a, int b) {
            const auto [found, isNew] = middles.try_emplace({std::min(a, b), std::max(a, b)}, int(corners.size()));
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
        const float scale = std::max(sum.SqrLength() * 0.5f, 0.3f);  // sharp corners don't run away
        inset.push_back(outline[i] + sum * (distance / scale));
    }
    return inset;
}
}

Solid MakeExtrusion(std::span<const Vector2> outline, float depth, float bevel) {
    const float half = depth * 0.5f;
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

Solid MakeLoft(const std::vector<std::vector<Vector3>>& rings, bool isClosed, bool hasCaps) {
    Solid solid;
    const std::size_t spans = isClosed ? rings.size() : rings.size() - 1;
    for (std::size_t i = 0; i < spans; ++i) {
        const auto& ring = rings[i];
        const auto& next = rings[(i + 1) % rings.size()];
        for (std::size_t j = 0; j < ring.size(); ++j) {
            const std::size_t k = (j + 1) % ring.size();
            Face face{{ring[j], ring[k], next[k], next[j]}, {}};
            const auto end = std::unique(face.Corners.begin(), face.Corners.end());
            face.Corners.erase(end, face.Corners.end());
            while (face.Corners.size() > 1 && face.Corners.front() == face.Corners.back())
                face.Corners.pop_back();
            if (face.Corners.size() > 2) solid.Faces.push_back(std::move(face));
        }
    }
    if (!isClosed && hasCaps) {
        std::vector<Vector3> first(rings.front().rbegin(), rings.front().rend());
        AddPolygon(solid, first);
        AddPolygon(solid, rings.back());
    }
    solid.TurnOutward();
    return solid;
}

Solid MakeHull(std::span<const Vector3> points) {
    Solid solid;
    if (points.size() < 4) return solid;
    Bounds box;
    for (const Vector3 point : points)
        box.Add(point);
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
        if (rim.empty()) continue;
        triangles = std::move(hidden);
        for (const auto& [from, to] : rim)
            add(from, to, point);
    }
    for (const Triangle& triangle : triangles)
        AddFace(solid, {triangle.Corner[0], triangle.Corner[1], triangle.Corner[2]});
    return solid;
}

Solid MakeTube(std::span<const Vector3> path, std::span<const float> radii, int sides, bool isClosed) {
    std::vector<std::vector<Vector3>> rings;
    const std::size_t count = path.size();
    Vector3 across;
    for (std::size_t i = 0; i < count; ++i) {
        const Vector3 before = i > 0 ? path[i - 1] : isClosed ? path[count - 1] : path[i];
        const Vector3 after = i + 1 < count ? path[i + 1] : isClosed ? path[0] : path[i];
        const Vector3 in = Unit(path[i] - before);
        const Vector3 out = Unit(after - path[i]);
        const Vector3 way = Unit(in + out);
        // Carried along from ring to ring, so that the tube doesn't twist.
        if (i == 0) across = Cross(std::fabs(way.Y) < 0.9f ? Vector3::Up() : Vector3::Forward(), way);
        across = Unit(ProjectOnPlane(across, way));
        const Vector3 up = Cross(way, across);
        const float radius = radii[std::min(i, radii.size() - 1)];
        // At a bend the ring gets longer, so that the tube keeps its thickness.
        const Vector3 bend = Unit(out - in);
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
        if (half > Pi * 0.49f) {
            rounded.push_back(corner);
            continue;
        }
        // The arc touches both edges, and neither arc of an edge takes more than its half.
        const float reach = std::min({outline[i].Z / std::tan(half), lengthBefore * 0.499f, lengthAfter * 0.499f});
        const float radius = reach * std::tan(half);
        const Vector2 bisector = before + after;
        const Vector2 center = corner + bisector * (radius / std::sin(half) / bisector.Length());
        const Vector2 start = corner + before * reach - center;
        const Vector2 end = corner + after * reach - center;
        const float from = std::atan2(start.Y, start.X);
        float turn = std::atan2(end.Y, end.X) - from;
        if (turn > Pi) turn -= 2.0f * Pi;
        if (turn < -Pi) turn += 2.0f * Pi;
        for (int step = 0; step <= steps; ++step) {
            const float angle = from + turn * float(step) / float(steps);
            rounded.push_back(center + Vector2{std::cos(angle), std::sin(angle)} * radius);
        }
    }
    return rounded;
}

void Cut(Solid& solid, const Solid& tool) {
    const Bounds toolBox = tool.Box();
    const auto touches = [&toolBox](const Bounds& box) {
        return box.Min.X < toolBox.Max.X && box.Max.X > toolBox.Min.X && box.Min.Y < toolBox.Max.Y &&
               box.Max.Y > toolBox.Min.Y && box.Min.Z < toolBox.Max.Z && box.Max.Z > toolBox.Min.Z;
    };
    if (!touches(solid.Box())) return;
    Flatten(solid, Thickness * 0.5f);
    std::vector<Plane> walls;
    for (const Face& face : tool.Faces)
        walls.push_back(PlaneOf(face));

    // The walls of the hole: what of the tool lies inside the body, turned round.
    const SpaceTree body(solid.Faces);
    std::vector<Face> kept;
    for (const Face& face : tool.Faces) {
        for (Face& inside : body.Inside(face)) {
            std::reverse(inside.Corners.begin(), inside.Corners.end());
            kept.push_back(std::move(inside));
        }
    }
    for (Face& face : solid.Faces) {
        Face rest = face;
        std::vector<Face> outside;
        bool isOutside = false;
        for (const Plane& wall : walls) {
            Face above;
            Face below;
            const Side side = Split(rest, wall, &above, &below);
            if (side == Side::Above || (side == Side::On && Dot(wall.Normal, rest.Normal()) < 0.0f)) {
                isOutside = true;
                break;
            }
            if (side != Side::Both) continue;
            outside.push_back(std::move(above));
            rest = std::move(below);
        }
        if (isOutside)
            kept.push_back(std::move(face));
        else
            for (Face& part : outside)
                kept.push_back(std::move(part));
    }
    solid.Faces = std::move(kept);
    CloseSeams(solid);
}

MeshData ToMesh(std::span<const Solid> solids, std::span<const std::string> materials) {
    MeshData mesh;
    std::vector<std::vector<std::uint32_t>> triangles(std::max<std::size_t>(materials.size(), 1));
    for (const Solid& source : solids) {
        Solid solid = source;
        Flatten(solid, 2e-4f);

        struct Corner {
            Vector3 Place;
            Vector3 Normal;  // as long as the face is large
        };
        std::vector<Corner> corners;
        const auto comesBefore = [](const Corner& a, const Corner& b) { return ComesBefore(a.Place, b.Place); };
        for (const Face& face : solid.Faces) {
            if (face.Look.Smooth <= 0.0f) continue;
            const Vector3 area = AreaVector(face.Corners);
            for (const Vector3 corner : face.Corners)
                corners.push_back({corner, area});
        }
        std::sort(corners.begin(), corners.end(), comesBefore);

        for (const Face& face : solid.Faces) {
            const Vector3 normal = face.Normal();
            const std::uint32_t base = std::uint32_t(mesh.Vertices.size());
            const Flat project(normal);
            std::vector<Vector2> points;
            const float limit = std::cos(face.Look.Smooth * DegToRad);
            for (const Vector3 corner : face.Corners) {
                Vector3 bent = normal;
                if (face.Look.Smooth > 0.0f) {
                    Vector3 sum;
                    const auto [first, last] =
                        std::equal_range(corners.begin(), corners.end(), Corner{corner, {}}, comesBefore);
                    for (auto at = first; at != last; ++at)
                        if (Dot(Unit(at->Normal), normal) >= limit) sum += at->Normal;
                    bent = Unit(sum);
                }
                mesh.Vertices.push_back({.Position = corner,
                                         .Normal = bent,
                                         .Color = face.Look.Color,
                                         .Paint = face.Look.Paint,
                                         .Gloss = face.Look.Gloss,
                                         .Glow = face.Look.Glow});
                points.push_back(project(corner));
            }
            for (const auto& [a, b, c] : Triangulate(points)) {
                if (Turn(points[std::size_t(a)], points[std::size_t(b)], points[std::size_t(c)]) <= 1e-9f) continue;
                auto& list = triangles[face.Look.Material];
                list.insert(list.end(), {base + std::uint32_t(a), base + std::uint32_t(b), base + std::uint32_t(c)});
            }
        }
    }
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        if (triangles[i].empty()) continue;
        mesh.Parts.push_back({std::uint32_t(mesh.Indices.size()), std::uint32_t(triangles[i].size()),
                              i < materials.size() ? materials[i] : std::string()});
        mesh.Indices.insert(mesh.Indices.end(), triangles[i].begin(), triangles[i].end());
    }
    if (mesh.Parts.size() == 1 && mesh.Parts[0].Material.empty()) mesh.Parts.clear();
    return mesh;
}

namespace {

// Which parts of the space around a model are filled, coarsely.
class Grid {
public:
    Grid(const Bounds& box, bool hasGround) : _hasGround(hasGround) {
        const Vector3 size = box.Size();
        _cell = std::max({size.X, size.Y, size.Z, 0.01f}) / 26.0f;
        _origin = box.Min - Vector3::One() * _cell;
        _width = int(size.X / _cell) + 3;
        _height = int(size.Y / _cell) + 3;
        _depth = int(size.Z / _cell) + 3;
        _filled.resize(std::size_t(_width * _height * _depth));
    }

    float Cell() const { return _cell; }

    void Fill(Vector3 a, Vector3 b, Vector3 c) {
        const float longest = std::sqrt(std::max({(b - a).SqrLength(), (c - b).SqrLength(), (a - c).SqrLength()}));
        const int steps = int(longest / (_cell * 0.7f)) + 1;
        for (int i = 0; i <= steps; ++i) {
            for (int j = 0; j <= steps - i; ++j) {
                const float u = float(i) / float(steps);
                const float v = float(j) / float(steps);
                const int index = IndexOf(a + (b - a) * u + (c - a) * v);
                if (index >= 0) _filled[std::size_t(index)] = 1;
            }
        }
    }

    // 0..1, how far one can see.
    float Sight(Vector3 from, Vector3 direction) const {
        const int steps = 9;
        for (int i = 0; i < steps; ++i) {
            const Vector3 point = from + direction * (_cell * (1.0f + float(i) * 1.15f));
            if (_hasGround && point.Y < 0.0f) return float(i) / float(steps);
            const int index = IndexOf(point);
            if (index >= 0 && _filled[std::size_t(index)]) return float(i) / float(steps);
        }
        return 1.0f;
    }

private:
    int IndexOf(Vector3 point) const {
        const Vector3 at = (point - _origin) / _cell;
        if (at.X < 0.0f || at.Y < 0.0f || at.Z < 0.0f) return -1;
        const int x = int(at.X);
        const int y = int(at.Y);
        const int z = int(at.Z);
        return x < _width && y < _height && z < _depth ? (z * _height + y) * _width + x : -1;
    }

    bool _hasGround;
    Vector3 _origin;
    float _cell;
    int _width;
    int _height;
    int _depth;
    std::vector<std::uint8_t> _filled;
};

}

void ShadeCorners(std::span<MeshData*> meshes, std::span<const Matrix4> places, bool hasGround) {
    Bounds box;
    for (std::size_t i = 0; i < meshes.size(); ++i)
        box.Add(meshes[i]->Box().Transformed(places[i]));
    if (box.IsEmpty()) return;
    Grid grid(box, hasGround);
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        const MeshData& mesh = *meshes[i];
        std::vector<Vector3> corners;
        for (const Vertex& vertex : mesh.Vertices)
            corners.push_back(places[i].Point(vertex.Position));
        for (std::size_t t = 0; t + 2 < mesh.Indices.size(); t += 3)
            grid.Fill(corners[mesh.Indices[t]], corners[mesh.Indices[t + 1]], corners[mesh.Indices[t + 2]]);
    }
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        MeshData& mesh = *meshes[i];
        // Seen from a little inside of the face: its very corner lies in its neighbour's wall.
        std::vector<Vector3> middles(mesh.Vertices.size());
        for (std::size_t t = 0; t + 2 < mesh.Indices.size(); t += 3) {
            const auto& [a, b, c] = std::array{mesh.Indices[t], mesh.Indices[t + 1], mesh.Indices[t + 2]};
            const Vector3 middle =
                (mesh.Vertices[a].Position + mesh.Vertices[b].Position + mesh.Vertices[c].Position) / 3.0f;
            for (const std::uint32_t corner : {a, b, c})
                middles[corner] = middle;
        }
        for (std::size_t v = 0; v < mesh.Vertices.size(); ++v) {
            Vertex& vertex = mesh.Vertices[v];
            const Vector3 normal = Unit(places[i].Direction(vertex.Normal));
            const Vector3 from = places[i].Point(vertex.Position + (middles[v] - vertex.Position) * 0.15f) +
                                 normal * (grid.Cell() * 0.8f);
            const Flat around(normal);
            float sight = grid.Sight(from, normal);
            for (int side = 0; side < 6; ++side) {
                const float radians = float(side) * Pi / 3.0f;
                const Vector3 tilt = around.Across * std::cos(radians) + around.Along * std::sin(radians);
                sight += grid.Sight(from, Unit(normal + tilt * 1.2f));
            }
            vertex.Shade = std::uint8_t(Clamp01(1.0f - sight / 7.0f) * 255.0f + 0.5f);
        }
    }
}

}
