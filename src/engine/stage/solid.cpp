/*
 * Measures and turns bodies made of flat faces, splits them along planes and takes one body out of
 * another. Cut ties most of it together: Flatten makes the body's faces flat, SpaceTree finds what
 * of the tool lies inside the body, Split trims the body's faces against the tool, and CloseSeams
 * mends the edges last. The order of a face's corners decides its normal, and the normal decides
 * which side is outside, so whatever mirrors a body must reverse its corners too.
 */
#include "engine/stage/solid.h"

#include "engine/stage/polygon.h"

namespace Engine::Modelling {

namespace {

// Corners nearer to a plane than this count as lying in it, so that rounding doesn't shave slivers
// off a face that merely touches it.
constexpr float Thickness = 1e-5f;  // of a plane, in model units

bool IsFlat(const Face& face, Vector3 normal, float slack) {
    const float distance = Dot(normal, face.Corners[0]);
    for (const Vector3 corner : face.Corners)
        if (std::fabs(Dot(normal, corner) - distance) > slack) return false;
    return true;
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
    // The two faces handed in stay untouched in these three cases, so callers must go on with the
    // face itself. They are filled for Both alone.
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
        // A corner within Thickness of the plane goes into both parts, and no crossing is worked
        // out at it. Heights of 1, 0 and -1 put the middle corner into both without making a new
        // one.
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
            // Heights of 2 and -1 give 2 / (2 + 1), so the new corner lies two thirds of the way
            // from a to b. The heights have opposite signs here, so the difference can't be zero.
            const Vector3 between = a + (b - a) * (heightA / (heightA - heightB));
            above->Corners.push_back(between);
            below->Corners.push_back(between);
        }
    }
    return Side::Both;
}

// A face without area has a zero normal. Every point then has height 0, and Split answers On.
Plane PlaneOf(const Face& face) {
    const Vector3 normal = face.Normal();
    return {normal, Dot(normal, face.Middle())};
}

// Divides space along the faces of a body, to tell inside from outside.
class SpaceTree {
public:
    // The faces have to look outward, because what is below a wall is taken for the inside.
    explicit SpaceTree(std::vector<Face> faces) { _root = Build(std::move(faces)); }

    // When nothing was lost on the way, the whole face comes back instead of its pieces, since the
    // walls that cut it made no difference.
    std::vector<Face> Inside(const Face& face) const {
        std::vector<Face> kept;
        bool lostSome = false;
        Collect(_root, face, kept, lostSome);
        if (!lostSome && !kept.empty()) return {face};
        return kept;
    }

private:
    // A child of -1 means that no walls follow: above is open space, below is the filled body.
    struct Node {
        Plane Wall;
        int Above = -1;
        int Below = -1;
    };

    // Takes the middle face of the list as the wall and sorts the others to its two sides, cutting
    // those that cross it. The wall's own face is taken out first, so both lists are shorter than
    // the one that came in and the recursion ends.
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
                // A face in the same plane would divide space no further, so it is dropped.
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
        // Both calls add to _nodes and may move it, so the node is looked up by its index
        // afterwards and not held by reference.
        const int aboveIndex = Build(std::move(above));
        const int belowIndex = Build(std::move(below));
        _nodes[std::size_t(index)].Above = aboveIndex;
        _nodes[std::size_t(index)].Below = belowIndex;
        return index;
    }

    // Sends the face down the tree, cut at the walls it crosses, until the pieces end in open
    // space or in the body. Those in open space are dropped and noted in lostSome.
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
            // On goes with Above, so that a tool face flush with the body's surface is led to the
            // outer side and leaves no skin over the hole.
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
    // Gathered before any face changes, so the order of the faces doesn't matter.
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
            // The corners are sorted by X first, so the search can start at the first one that may
            // lie beside the edge and stop past its far end.
            for (auto at = std::lower_bound(corners.begin(), corners.end(), Vector3{low, -1e30f, -1e30f}, ComesBefore);
                 at != corners.end() && at->X <= high; ++at) {
                // The share of the edge at which the corner lies. On an edge from X 0 to X 2, a
                // corner at X 0.5 gives 1 / 4 = 0.25, which is 0.5 away from a. The next line
                // leaves out the edge's own ends.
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

// Mirroring makes the corners go round the other way, which would turn the faces inside out. The
// sign of the determinant tells: with X scaled by -1 it is negative, and the corners are reversed.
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

// Adds up signed pyramids from the origin over the triangles of each face, fanned from its first
// corner. For a closed body the place of the origin cancels out; for an open one it matters. A
// unit cube with a corner at the origin gets 2 from each of its three far faces, and 6 / 6 = 1.
float Solid::Volume() const {
    float sum = 0.0f;
    for (const Face& face : Faces)
        for (std::size_t i = 2; i < face.Corners.size(); ++i)
            sum += Dot(face.Corners[0], Cross(face.Corners[i - 1], face.Corners[i]));
    return sum / 6.0f;
}

// Turns all faces or none, so they must already agree with one another on which side is out.
void Solid::TurnOutward() {
    if (Volume() >= 0.0f) return;
    for (Face& face : Faces)
        std::reverse(face.Corners.begin(), face.Corners.end());
}

// Holds the corners of every face against the plane of every face, so the work grows with the
// square of their number. The normals must look outward.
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

// Corners within 1e-5 of the one before are dropped, also where the end meets the start. An
// outline without area adds nothing.
void AddPolygon(Solid& solid, std::span<const Vector3> drawn) {
    std::vector<Vector3> outline;
    for (const Vector3 corner : drawn)
        if (outline.empty() || (corner - outline.back()).SqrLength() > 1e-10f) outline.push_back(corner);
    while (outline.size() > 1 && (outline.front() - outline.back()).SqrLength() <= 1e-10f)
        outline.pop_back();
    const Vector3 normal = Unit(AreaVector(outline));
    if (normal == Vector3{}) return;
    // The normal comes from the outline itself, so its corners go counterclockwise here whichever
    // way it was drawn, as SplitConvex needs.
    const Flat project(normal);
    std::vector<Vector2> points;
    for (const Vector3 corner : outline)
        points.push_back(project(corner));
    for (const std::vector<int>& piece : SplitConvex(points)) {
        Face face;
        for (const int index : piece)
            face.Corners.push_back(outline[std::size_t(index)]);
        solid.Faces.push_back(std::move(face));
    }
}

// Faces without area are dropped, triangles and faces within the slack pass whole, and the others
// become triangles with the look of their face.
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
            // Negative when the last corner lies below the plane of the first three, and then the
            // diagonal from 0 to 2 is the ridge. Corners (0, 0, 0), (1, 0, 0), (1, 1, 0) and (0,
            // 1, -0.1) give -0.1. Otherwise the other diagonal stands out.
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

// The tool has to be convex with its faces looking outward, because a place counts as inside it
// when it is below all of its walls.
void Cut(Solid& solid, const Solid& tool) {
    const Bounds toolBox = tool.Box();
    const auto touches = [&toolBox](const Bounds& box) {
        return box.Min.X < toolBox.Max.X && box.Max.X > toolBox.Min.X && box.Min.Y < toolBox.Max.Y &&
               box.Max.Y > toolBox.Min.Y && box.Min.Z < toolBox.Max.Z && box.Max.Z > toolBox.Min.Z;
    };
    // Boxes that merely touch leave the body as it is, since the comparison is strict.
    if (!touches(solid.Box())) return;
    // A corner may be half a Thickness off the first one, and so may the average that PlaneOf
    // uses. Together that is one Thickness, so Split finds a face to lie in its own plane.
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
        // What no wall has cut off so far. It is a copy, because the whole face is still needed if
        // it turns out to be outside.
        Face rest = face;
        std::vector<Face> outside;
        bool isOutside = false;
        for (const Plane& wall : walls) {
            Face above;
            Face below;
            const Side side = Split(rest, wall, &above, &below);
            // Once the remainder is above one wall, nothing of the face is inside the tool, and
            // the whole face is kept instead of its pieces. A remainder in the wall's plane that
            // looks against it only touches the tool and is kept too. One that looks the same way
            // goes on to the next wall.
            if (side == Side::Above || (side == Side::On && Dot(wall.Normal, rest.Normal()) < 0.0f)) {
                isOutside = true;
                break;
            }
            if (side != Side::Both) continue;
            outside.push_back(std::move(above));
            rest = std::move(below);
        }
        // A remainder that came past all walls lies in the tool and is left out; the pieces cut
        // off before it stay.
        if (isOutside)
            kept.push_back(std::move(face));
        else
            for (Face& part : outside)
                kept.push_back(std::move(part));
    }
    solid.Faces = std::move(kept);
    CloseSeams(solid);
}

}
