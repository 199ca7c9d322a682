#pragma once

#include <memory>

#include "engine/scene/object.h"

namespace Engine {

class Mesh;
class Rigidbody;

// A shape that rays hit and bodies bump into, on its object's layer. It belongs to the nearest Rigidbody on its object
// or above it and moves with that. Without one it is part of the scenery; moving it is possible and costs more.
//
// A trigger stops nothing. It tells the behaviours on its object, and those on its body, who enters and leaves; two
// triggers tell each other. Nothing is told between two pieces of scenery that never moved.
class Collider : public Behaviour {
public:
    ~Collider() override;

    // Null for scenery.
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
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    friend struct ColliderAccess;  // the physics system's way in
    struct Link;
    std::unique_ptr<Link> _link;

    VALUE(bool, _isTrigger, false);
    VALUE(Vector3, _center);
    VALUE(float, _friction, 0.6f);  // two touching ones count with the root of their product
    VALUE(float, _bounce, 0.0f);    // 0 to 1; the higher of two touching ones counts
};

class BoxCollider final : public Collider {
public:
    Vector3 BoxSize() const { return _boxSize; }
    void SetBoxSize(Vector3 size) { _boxSize = size; }

private:
    VALUE(Vector3, _boxSize, Vector3::One());
};

// The largest side of the object's scale counts.
class SphereCollider final : public Collider {
public:
    float Radius() const { return _radius; }
    void SetRadius(float radius) { _radius = radius; }

private:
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
    VALUE(float, _radius, 0.5f);
    VALUE(float, _height, 2.0f);  // with both caps
    VALUE(CapsuleAxis, _axis, CapsuleAxis::Y);
};

// Triangles, seen from both sides, or the hull around them. Bodies that physics moves always use the hull.
class MeshCollider final : public Collider {
public:
    const std::shared_ptr<const Engine::Mesh>& Mesh() const { return _mesh; }
    void SetMesh(std::shared_ptr<const Engine::Mesh> mesh);
    bool IsConvex() const { return _isConvex; }
    void SetConvex(bool isConvex) { _isConvex = isConvex; }

private:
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
