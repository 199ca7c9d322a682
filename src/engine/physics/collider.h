#pragma once

#include <memory>

#include "engine/scene/object.h"

namespace Engine {

class ColliderShape;
class Mesh;
class Rigidbody;
struct ColliderLink;

// A shape that rays hit and bodies bump into, on its object's layer. It belongs to the nearest Rigidbody on its object
// or above it and moves with that; what it bumps into is then decided by the layer of the body. Without one it is part
// of the scenery; moving it is possible and costs more.
//
// A trigger stops nothing. It tells the behaviours on its object, and those on its body, who enters and leaves, also
// when they are disabled; two triggers tell each other. Nothing is told between two pieces of scenery that never moved.
class Collider : public Behaviour {
public:
    ~Collider() override;

    // Null for scenery and while it is disabled.
    Rigidbody* Body() const;
    bool IsTrigger() const { return _isTrigger; }
    void SetTrigger(bool isTrigger) { _isTrigger = isTrigger; }
    // In the object's own space.
    Vector3 Center() const { return _center; }
    void SetCenter(Vector3 center) { _center = center; }
    float Friction() const { return _friction; }
    void SetFriction(float friction) { _friction = friction; }
    float Bounce() const { return _bounce; }
    void SetBounce(float bounce) { _bounce = bounce; }

protected:
    Collider();
    void ShapeChanged();

private:
    friend class PhysicsSystem;
    void OnEnable() final;
    void OnDisable() final;
    void OnValueChanged() final { ShapeChanged(); }
    // For an object of that scale. Null when there is nothing to touch.
    virtual std::shared_ptr<ColliderShape> MakeShape(Vector3 scale, bool mustBeConvex) const = 0;
    virtual Quaternion ShapeRotation() const { return {}; }

    std::unique_ptr<ColliderLink> _link;

    VALUE(bool, _isTrigger, false);
    VALUE(Vector3, _center);
    VALUE(float, _friction, 0.6f);  // two touching ones count with the root of their product
    VALUE(float, _bounce, 0.0f);    // 0 to 1; the higher of two touching ones counts
};

class BoxCollider final : public Collider {
public:
    void SetBoxSize(Vector3 size) { _boxSize = size; }

private:
    std::shared_ptr<ColliderShape> MakeShape(Vector3 scale, bool mustBeConvex) const override;

    VALUE(Vector3, _boxSize, Vector3::One());
};

// The largest side of the object's scale counts.
class SphereCollider final : public Collider {
public:
    float Radius() const { return _radius; }
    void SetRadius(float radius) { _radius = radius; }

private:
    std::shared_ptr<ColliderShape> MakeShape(Vector3 scale, bool mustBeConvex) const override;

    VALUE(float, _radius, 0.5f);
};

enum class CapsuleAxis { X, Y, Z };
ENUM_NAMES(CapsuleAxis, X, Y, Z)

class CapsuleCollider final : public Collider {
public:
    float Radius() const { return _radius; }
    void SetRadius(float radius) { _radius = radius; }
    float Height() const { return _height; }
    void SetHeight(float height) { _height = height; }
    CapsuleAxis Axis() const { return _axis; }
    void SetAxis(CapsuleAxis axis) { _axis = axis; }

private:
    std::shared_ptr<ColliderShape> MakeShape(Vector3 scale, bool mustBeConvex) const override;
    Quaternion ShapeRotation() const override;

    VALUE(float, _radius, 0.5f);
    VALUE(float, _height, 2.0f);  // with both caps
    VALUE(CapsuleAxis, _axis, CapsuleAxis::Y);
};

// Triangles, seen from both sides, or the hull around them. Triggers and bodies that physics moves always use the hull.
class MeshCollider final : public Collider {
public:
    const std::shared_ptr<const Engine::Mesh>& Mesh() const { return _mesh; }
    void SetMesh(std::shared_ptr<const Engine::Mesh> mesh);
    bool IsConvex() const { return _isConvex; }
    void SetConvex(bool isConvex) { _isConvex = isConvex; }

private:
    std::shared_ptr<ColliderShape> MakeShape(Vector3 scale, bool mustBeConvex) const override;

    std::shared_ptr<const Engine::Mesh> _mesh;
    VALUE(bool, _isConvex, false);
};

// The beginning of a touch between two solid colliders, as one of them sees it.
struct Contact {
    Collider& Own;
    Collider& Other;
    Vector3 Point;     // the first one, in the world
    Vector3 Normal;    // from the other one towards the own one
    Vector3 Velocity;  // of the other one against the own one, before the hit
};

}
