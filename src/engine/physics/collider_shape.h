#pragma once

#include <btBulletCollisionCommon.h>

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/math.h"

// Inside of the physics folder only.
namespace Engine {

class Mesh;

inline btVector3 ToBullet(Vector3 v) {
    return {v.X, v.Y, v.Z};
}
inline Vector3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}
inline btQuaternion ToBullet(const Quaternion& q) {
    return {q.X, q.Y, q.Z, q.W};
}
inline Quaternion FromBullet(const btQuaternion& q) {
    return {q.x(), q.y(), q.z(), q.w()};
}

// Where something rigid is.
struct Pose {
    Vector3 Position;
    Quaternion Rotation;

    bool operator==(const Pose&) const = default;
    Vector3 Point(Vector3 local) const { return Position + Rotation * local; }
    Pose Inverse() const {
        const Quaternion back = Rotation.Inverse();
        return {back * -Position, back};
    }
};
inline Pose operator*(const Pose& a, const Pose& b) {
    return {a.Point(b.Position), a.Rotation * b.Rotation};
}
inline btTransform ToBullet(const Pose& pose) {
    return btTransform(ToBullet(pose.Rotation), ToBullet(pose.Position));
}
inline Pose FromBullet(const btTransform& t) {
    return {FromBullet(t.getOrigin()), FromBullet(t.getRotation())};
}

struct ShapeHit {
    float Distance;
    Vector3 Normal;
};

// A collider's geometry, in its own unscaled space. Rays are worked out exactly here; Bullet's own are approximate for
// everything but triangles.
class ColliderShape {
public:
    virtual ~ColliderShape() = default;
    // The direction has the length 1. Misses when it begins inside.
    virtual std::optional<ShapeHit> Raycast(const Ray& ray, float maxDistance) const = 0;
    btCollisionShape& Bullet() const { return *_bullet; }
    float Volume() const { return _volume; }

    static std::shared_ptr<ColliderShape> Box(Vector3 size);
    static std::shared_ptr<ColliderShape> Sphere(float radius);
    // Lies along Y.
    static std::shared_ptr<ColliderShape> Capsule(float radius, float height);
    // Both are kept while somebody uses them, and the newest for a while after that: a hundred cones share one. Null
    // for a mesh without triangles.
    static std::shared_ptr<ColliderShape> Hull(const Mesh& mesh, Vector3 scale);
    static std::shared_ptr<ColliderShape> Triangles(const Mesh& mesh, Vector3 scale);

protected:
    std::unique_ptr<btCollisionShape> _bullet;
    float _volume = 0.0f;
};

}
