/*
 * Ties colliders to the physics system: enabling and disabling add and remove the link, a changed
 * value marks its shape as out of date, and each kind makes its shape from its own values and the
 * object's scale.
 */
#include "engine/physics/collider.h"

#include "engine/physics/physics_system.h"

namespace Engine {

BEHAVIOUR(BoxCollider)
BEHAVIOUR(SphereCollider)
BEHAVIOUR(CapsuleCollider)
BEHAVIOUR(MeshCollider)

Collider::Collider() : _link(std::make_unique<ColliderLink>(*this)) {}
// Defined here because destroying the link needs its whole type, which the header only declares.
Collider::~Collider() = default;

void Collider::OnEnable() {
    PhysicsSystem::Current().Add(*_link);
}
void Collider::OnDisable() {
    PhysicsSystem::Current().Remove(*_link);
}

void Collider::ShapeChanged() {
    // Set even while it isn't running, so that a change made then isn't lost.
    _link->IsShapeDirty = true;
    if (_link->IsRunning) PhysicsSystem::Current().MarkDirty(*_link);
}

Rigidbody* Collider::Body() const {
    if (!_link->IsRunning) return nullptr;
    PhysicsSystem::Current().Sync();
    return _link->Body ? &_link->Body->Owner : nullptr;
}

std::shared_ptr<ColliderShape> BoxCollider::MakeShape(Vector3 scale, bool) const {
    return ColliderShape::Box(Scale(_boxSize, scale));
}

std::shared_ptr<ColliderShape> SphereCollider::MakeShape(Vector3 scale, bool) const {
    return ColliderShape::Sphere(_radius * std::max({std::fabs(scale.X), std::fabs(scale.Y), std::fabs(scale.Z)}));
}

std::shared_ptr<ColliderShape> CapsuleCollider::MakeShape(Vector3 scale, bool) const {
    // Mirroring doesn't count. Along Y with a scale of (2,3,1), radius 0.5 and height 2 become 1
    // and 6.
    const float sides[] = {std::fabs(scale.X), std::fabs(scale.Y), std::fabs(scale.Z)};
    const int along = int(_axis.Get());
    return ColliderShape::Capsule(_radius * std::max(sides[(along + 1) % 3], sides[(along + 2) % 3]),
                                  _height * sides[along]);
}

// Turns a capsule that stands along Y onto the chosen axis; which end comes first doesn't matter,
// as both are alike.
Quaternion CapsuleCollider::ShapeRotation() const {
    switch (_axis) {
        case CapsuleAxis::X:
            return Quaternion::AngleAxis(90.0f, Vector3::Forward());
        case CapsuleAxis::Z:
            return Quaternion::AngleAxis(90.0f, Vector3::Right());
        default:
            return {};
    }
}

void MeshCollider::SetMesh(std::shared_ptr<const Engine::Mesh> mesh) {
    _mesh = std::move(mesh);
    ShapeChanged();
}

std::shared_ptr<ColliderShape> MeshCollider::MakeShape(Vector3 scale, bool mustBeConvex) const {
    if (!_mesh) return nullptr;
    return mustBeConvex || _isConvex ? ColliderShape::Hull(*_mesh, scale) : ColliderShape::Triangles(*_mesh, scale);
}

}
