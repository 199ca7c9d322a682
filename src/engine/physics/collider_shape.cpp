/*
 * Builds the geometry of colliders for two uses: a Bullet shape for contacts, and a ray test in
 * the collider's own space. Each class fills _bullet in its constructor and keeps the numbers its
 * Raycast needs; all but triangle meshes, whose _volume stays 0, also work out a volume, by which
 * a body shares out its mass. Boxes, balls and capsules are made anew on each call. Hulls and
 * triangle meshes go through one store, which hands out a living shape again when the scaled
 * points and indices are the same.
 */
#include "engine/physics/collider_shape.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <LinearMath/btConvexHullComputer.h>

#include <bit>
#include <map>

#include "engine/physics/triangle_grid.h"

namespace Engine {

namespace {

// Bullet rounds the corners of boxes and hulls by this much, inside their surface.
float MarginFor(float smallestHalf) {
    // The thinnest side decides: a half of 0.1 gives 0.015, and from 0.2 on the cap of 0.03 holds.
    return std::min(0.03f, smallestHalf * 0.15f);
}

class BoxShape final : public ColliderShape {
public:
    explicit BoxShape(Vector3 half) : _half(half) {
        auto box = std::make_unique<btBoxShape>(ToBullet(half));
        box->setSafeMargin(ToBullet(half));
        // Bullet takes the margin out of its inner box, so the outside stays at half whatever the
        // margin is.
        box->setMargin(MarginFor(std::min({half.X, half.Y, half.Z})));
        _bullet = std::move(box);
        _volume = 8.0f * half.X * half.Y * half.Z;
    }

    // Cuts the ray with the three pairs of faces: it is in the box from the last entry to the
    // first exit. With a half of 1, a ray from X -3 along +X enters at 2, leaves at 4 and gets the
    // normal -X.
    std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const override {
        const float origin[] = {ray.Origin.X, ray.Origin.Y, ray.Origin.Z};
        const float direction[] = {ray.Direction.X, ray.Direction.Y, ray.Direction.Z};
        const float half[] = {_half.X, _half.Y, _half.Z};
        // From inside, each near face lies behind the origin, so this stays negative and the ray
        // misses.
        float enter = -1.0f;
        float leave = maxDistance;
        int side = 0;
        for (int axis = 0; axis < 3; ++axis) {
            // Along a pair of faces the ray never crosses them: it is outside for good, or the
            // pair has no say. This also keeps zero out of the division.
            if (std::fabs(direction[axis]) < 1e-9f) {
                if (std::fabs(origin[axis]) > half[axis]) return {};
                continue;
            }
            const float near = (-std::copysign(half[axis], direction[axis]) - origin[axis]) / direction[axis];
            const float far = (std::copysign(half[axis], direction[axis]) - origin[axis]) / direction[axis];
            if (near > enter) {
                enter = near;
                side = axis;
            }
            leave = std::min(leave, far);
        }
        // leave began at maxDistance, so a box that begins farther away fails here too.
        if (enter < 0.0f || enter > leave) return {};
        float normal[3] = {};
        normal[side] = direction[side] > 0.0f ? -1.0f : 1.0f;
        return ShapeHit{enter, {normal[0], normal[1], normal[2]}};
    }

private:
    Vector3 _half;
};

// Solves t² + 2 · approach · t + outside = 0 for the smaller t, which is right only for a
// direction of length 1. From (0, 0, -5) along +Z at a ball of radius 1 around zero, outside is
// 24, approach -5 and root 1, so t is 4.
std::optional<float> HitSphere(const Ray& ray, Vector3 center, float radius) {
    const Vector3 away = ray.Origin - center;
    const float outside = away.SqrLength() - radius * radius;
    const float approach = Dot(away, ray.Direction);
    if (outside < 0.0f || approach > 0.0f) return {};
    const float root = approach * approach - outside;
    if (root < 0.0f) return {};
    // Rounding may put a start on the surface a little below zero.
    return std::max(-approach - std::sqrt(root), 0.0f);
}

class SphereShape final : public ColliderShape {
public:
    explicit SphereShape(float radius) : _radius(radius) {
        _bullet = std::make_unique<btSphereShape>(radius);
        _volume = 4.0f / 3.0f * Pi * radius * radius * radius;
    }

    std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const override {
        const std::optional<float> distance = HitSphere(ray, {}, _radius);
        if (!distance || *distance > maxDistance) return {};
        return ShapeHit{*distance, (ray.Origin + ray.Direction * *distance).Normalized()};
    }

private:
    float _radius;
};

class CapsuleShape final : public ColliderShape {
public:
    CapsuleShape(float radius, float halfMiddle) : _radius(radius), _half(halfMiddle) {
        // Bullet wants the distance between the centres of the caps, without the radii.
        _bullet = std::make_unique<btCapsuleShape>(radius, halfMiddle * 2.0f);
        _volume = Pi * radius * radius * (4.0f / 3.0f * radius + 2.0f * halfMiddle);
    }

    // Takes the nearest entry of three bodies: an endless cylinder, of which only the middle part
    // counts, and a ball at either end. The parts of the balls hidden in the capsule can't win,
    // since a ray from outside crosses the outer surface first.
    std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const override {
        const Vector3& o = ray.Origin;
        const Vector3& d = ray.Direction;
        const auto center = [this](float y) { return Vector3{0.0f, Clamp(y, -_half, _half), 0.0f}; };
        // Has to come first: a start inside the middle part but outside both balls would otherwise
        // hit a ball from within.
        if ((o - center(o.Y)).SqrLength() < _radius * _radius) return {};

        std::optional<float> nearest;
        const auto take = [&nearest](std::optional<float> distance) {
            if (distance && (!nearest || *distance < *nearest)) nearest = distance;
        };
        // The wall, then the caps.
        const float a = d.X * d.X + d.Z * d.Z;
        const float b = o.X * d.X + o.Z * d.Z;
        const float c = o.X * o.X + o.Z * o.Z - _radius * _radius;
        const float root = b * b - a * c;
        // Straight along Y, a is zero and there is no wall to meet, so the caps alone decide.
        if (a > 1e-12f && root >= 0.0f) {
            const float distance = (-b - std::sqrt(root)) / a;
            if (distance >= 0.0f && std::fabs(o.Y + d.Y * distance) <= _half) take(distance);
        }
        take(HitSphere(ray, {0.0f, _half, 0.0f}, _radius));
        take(HitSphere(ray, {0.0f, -_half, 0.0f}, _radius));
        if (!nearest || *nearest > maxDistance) return {};
        const Vector3 point = o + d * *nearest;
        // On the wall, center gives the point of the axis at the same height, so the normal lies
        // flat; beyond it, the centre of a cap.
        return ShapeHit{*nearest, (point - center(point.Y)).Normalized()};
    }

private:
    float _radius;
    float _half;
};

class HullShape final : public ColliderShape {
public:
    // Keeps the hull twice: its corners for Bullet, and a plane for each face for the rays. It
    // needs at least one point; Get returns early for an empty mesh.
    explicit HullShape(const std::vector<Vector3>& points) {
        btConvexHullComputer hull;
        hull.compute(&points[0].X, sizeof(Vector3), int(points.size()), 0.0f, 0.0f);
        auto shape = std::make_unique<btConvexHullShape>();
        // The mean of the corners. It can't lie outside the hull, so it tells below which side of
        // a face is the inner one.
        Vector3 middle;
        for (int i = 0; i < hull.vertices.size(); ++i) {
            shape->addPoint(hull.vertices[i], false);
            middle += FromBullet(hull.vertices[i]) / float(hull.vertices.size());
        }
        shape->recalcLocalAabb();
        shape->setMargin(0.005f);

        for (int i = 0; i < hull.faces.size(); ++i) {
            const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[i]];
            const Vector3 corner = FromBullet(hull.vertices[first->getSourceVertex()]);
            // Newell's sum: right for any flat polygon, also one with tiny edges.
            Vector3 area;
            const btConvexHullComputer::Edge* edge = first;
            do {
                area += Cross(FromBullet(hull.vertices[edge->getSourceVertex()]) - corner,
                              FromBullet(hull.vertices[edge->getTargetVertex()]) - corner);
                edge = edge->getNextEdgeOfFace();
            } while (edge != first);
            Vector3 normal = area.Normalized();
            // A face without a usable normal adds neither a plane nor volume.
            if (normal == Vector3{}) continue;
            // The normals must point outwards, as Raycast tells entry from exit by their sign.
            if (Dot(normal, corner - middle) < 0.0f) normal = -normal;
            const float distance = Dot(normal, corner);
            _planes.push_back({normal, distance});
            // A pyramid from the middle to the face; area is twice as long as the face is large. A
            // cube with sides of 2 has six of 4 · 1 / 3, together 8.
            _volume += area.Length() * 0.5f * std::fabs(distance - Dot(normal, middle)) / 3.0f;
        }
        _bullet = std::move(shape);
    }

    std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const override {
        float enter = -1.0f;
        float leave = maxDistance;
        Vector3 normal;
        for (const Plane& plane : _planes) {
            const float speed = Dot(plane.Normal, ray.Direction);
            const float above = Dot(plane.Normal, ray.Origin) - plane.Distance;
            if (std::fabs(speed) < 1e-9f) {
                if (above > 0.0f) return {};
                continue;
            }
            // Starting 2 above the plane at a speed of -0.5, the ray meets it at 4. Planes that
            // face the ray can only delay the entry, the others only hasten the exit.
            const float distance = -above / speed;
            if (speed < 0.0f) {
                if (distance > enter) {
                    enter = distance;
                    normal = plane.Normal;
                }
            } else {
                leave = std::min(leave, distance);
            }
        }
        if (enter < 0.0f || enter > leave || _planes.empty()) return {};
        return ShapeHit{enter, normal};
    }

private:
    struct Plane {
        Vector3 Normal;
        float Distance;
    };
    std::vector<Plane> _planes;
};

class TrianglesShape final : public ColliderShape {
public:
    // Bullet's array points into _points and _indices instead of copying them, so neither may
    // change afterwards. The grid is built from these members, not from the emptied parameters,
    // and so must be declared after them.
    TrianglesShape(std::vector<Vector3> points, std::vector<int> indices)
        : _points(std::move(points)), _indices(std::move(indices)), _grid(_points, _indices) {
        _triangles = std::make_unique<btTriangleIndexVertexArray>(int(_indices.size() / 3), _indices.data(),
                                                                  int(3 * sizeof(int)), int(_points.size()),
                                                                  &_points[0].X, int(sizeof(Vector3)));
        auto shape = std::make_unique<btBvhTriangleMeshShape>(_triangles.get(), true);
        shape->setMargin(0.005f);
        // So that what slides over it doesn't stumble over the edges between flat neighbours.
        btGenerateInternalEdgeInfo(shape.get(), &_edges);
        shape->setUserPointer(&_grid);  // for CapsuleOnMesh
        _mesh = shape.get();
        _bullet = std::move(shape);
    }

    // The grid answers when it finds both ends near, Bullet's tree otherwise. maxDistance must be
    // finite, as the end point is worked out from it.
    std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const override {
        if (_grid.AreNear(ray.Origin, ray.Origin + ray.Direction * maxDistance)) return _grid.Raycast(ray, maxDistance);
        struct Nearest final : btTriangleRaycastCallback {
            using btTriangleRaycastCallback::btTriangleRaycastCallback;
            btScalar reportHit(const btVector3& normal, btScalar fraction, int, int) override {
                Normal = FromBullet(normal);
                // Bullet takes the returned fraction as its new limit, so only nearer triangles
                // are reported after this.
                return m_hitFraction = fraction;
            }
            Vector3 Normal;
        };
        const btVector3 from = ToBullet(ray.Origin);
        const btVector3 to = ToBullet(ray.Origin + ray.Direction * maxDistance);
        Nearest nearest(from, to);
        _mesh->performRaycast(&nearest, from, to);
        // The fraction starts at 1 and stays there without a hit. On a ray 40 long, 0.25 means a
        // distance of 10.
        if (nearest.m_hitFraction >= 1.0f) return {};
        return ShapeHit{nearest.m_hitFraction * maxDistance, nearest.Normal.Normalized()};
    }

private:
    std::vector<Vector3> _points;
    std::vector<int> _indices;
    TriangleGrid _grid;
    std::unique_ptr<btTriangleIndexVertexArray> _triangles;
    btTriangleInfoMap _edges;
    btBvhTriangleMeshShape* _mesh;
};

// By what they are made of. A track's road is built anew for each race, and mostly comes out the same.
class SharedShapes {
public:
    std::shared_ptr<ColliderShape> Get(const Mesh& mesh, Vector3 scale, bool isHull) {
        if (mesh.Data().IsEmpty()) return nullptr;
        std::vector<Vector3> points;
        points.reserve(mesh.Data().Vertices.size());
        for (const Vertex& vertex : mesh.Data().Vertices)
            points.push_back(Scale(vertex.Position, scale));
        std::vector<int> indices(mesh.Data().Indices.begin(), mesh.Data().Indices.end());
        // Worked out before the points and indices are moved away. The hash of the indices is the
        // start for that of the points, so both count.
        const Key key{points.size(), HashOf(points, HashOf(indices, 0)), isHull};
        // A miss leaves an empty entry behind, which the sweep below removes along with the
        // expired ones.
        if (std::shared_ptr<ColliderShape> known = _shapes[key].lock()) return known;
        std::erase_if(_shapes, [](const auto& entry) { return entry.second.expired(); });

        std::shared_ptr<ColliderShape> made;
        if (isHull)
            made = std::make_shared<HullShape>(points);
        else
            made = std::make_shared<TrianglesShape>(std::move(points), std::move(indices));
        _shapes[key] = made;
        // A ring: the 65th shape made pushes out the first, which then lives on only while
        // somebody else holds it.
        _newest[_madeCount++ % _newest.size()] = made;
        return made;
    }

private:
    struct Key {
        std::size_t PointsCount;
        std::uint64_t Content;
        bool IsHull;
        auto operator<=>(const Key&) const = default;
    };
    template <class T>
    static std::uint64_t HashOf(const std::vector<T>& values, std::uint64_t hash) {
        // The values are read as whole 32-bit words, so no bytes may be left over.
        static_assert(sizeof(T) % sizeof(std::uint32_t) == 0);
        const auto* words = reinterpret_cast<const std::uint32_t*>(values.data());
        for (std::size_t i = 0; i < values.size() * (sizeof(T) / sizeof(std::uint32_t)); ++i)
            hash = (std::rotl(hash, 5) ^ words[i]) * 0x9E3779B97F4A7C15u;
        return hash;
    }

    std::map<Key, std::weak_ptr<ColliderShape>> _shapes;
    // These stay, also when nobody uses them, until the next race.
    std::array<std::shared_ptr<ColliderShape>, 64> _newest;
    std::size_t _madeCount = 0;
};
SharedShapes shared;

}

std::shared_ptr<ColliderShape> ColliderShape::Box(Vector3 size) {
    // Mirrored and flat sizes still give a solid: 2, -4 and 0 become halves of 1, 2 and 0.0005.
    const auto half = [](float length) { return std::max(std::fabs(length) * 0.5f, 0.0005f); };
    return std::make_shared<BoxShape>(Vector3{half(size.X), half(size.Y), half(size.Z)});
}
std::shared_ptr<ColliderShape> ColliderShape::Sphere(float radius) {
    return std::make_shared<SphereShape>(std::max(std::fabs(radius), 0.0005f));
}
std::shared_ptr<ColliderShape> ColliderShape::Capsule(float radius, float height) {
    radius = std::max(std::fabs(radius), 0.0005f);
    // The height includes the caps: 2 with a radius of 0.5 leaves 0.5 for half the middle. Less
    // than twice the radius leaves 0, a ball.
    return std::make_shared<CapsuleShape>(radius, std::max(std::fabs(height) * 0.5f - radius, 0.0f));
}
std::shared_ptr<ColliderShape> ColliderShape::Hull(const Mesh& mesh, Vector3 scale) {
    return shared.Get(mesh, scale, true);
}
std::shared_ptr<ColliderShape> ColliderShape::Triangles(const Mesh& mesh, Vector3 scale) {
    return shared.Get(mesh, scale, false);
}

}
