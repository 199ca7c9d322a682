#pragma once

#include <memory>

#include "engine/scene/object.h"

namespace Engine {

struct BodyLink;

// A body made of the colliders on its object and below it. Physics moves it, unless it is kinematic: then only code
// does, and it pushes others out of its way. Setting the object's place jumps there; Move passes through what lies
// between. A body that is switched on again starts at rest.
class Rigidbody final : public Behaviour {
public:
    Rigidbody();
    ~Rigidbody() override;

    bool IsKinematic() const { return _isKinematic; }
    void SetKinematic(bool isKinematic) { _isKinematic = isKinematic; }

    // Units a second, in the world. Exactly zero for a body at rest; an impulse shows at once.
    Vector3 Velocity() const;
    void SetVelocity(Vector3 velocity);
    // Radians a second around each axis of the world.
    Vector3 AngularVelocity() const;
    void SetAngularVelocity(Vector3 velocity);
    Vector3 VelocityAt(Vector3 point) const;
    bool IsAtRest() const;

    // Happens at the beginning of the next physics step. A body that physics moves goes on from there, with the same
    // velocity.
    void MovePosition(Vector3 position);
    void MoveRotation(const Quaternion& rotation);

    void AddImpulse(Vector3 impulse);        // mass times units a second, at the centre of mass
    void AddTorqueImpulse(Vector3 impulse);  // in the world
    void AddForce(Vector3 force);            // works during the next step
    // Changes the velocity by this much whatever the mass, as a push at that point of the world: it turns the body too.
    void AddVelocityAt(Vector3 velocity, Vector3 point);

    float Mass() const { return _mass; }
    void SetMass(float mass) { _mass = mass; }
    // The part of the velocity that is lost in a second.
    float Drag() const { return _drag; }
    void SetDrag(float drag) { _drag = drag; }
    float AngularDrag() const { return _angularDrag; }
    void SetAngularDrag(float drag) { _angularDrag = drag; }
    bool UsesGravity() const { return _useGravity; }
    void SetUseGravity(bool useGravity) { _useGravity = useGravity; }

    // In the object's own space. It is worked out from the colliders, like the inertia, whenever they change.
    Vector3 CenterOfMass() const;
    void SetCenterOfMass(Vector3 center);
    void ResetCenterOfMass();

private:
    friend class PhysicsSystem;
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

    std::unique_ptr<BodyLink> _link;

    VALUE(bool, _isKinematic, false);
    VALUE(float, _mass, 1.0f);
    VALUE(float, _drag, 0.0f);
    VALUE(float, _angularDrag, 0.05f);
    VALUE(bool, _useGravity, true);
};

}
