/*
 * Hands the calls of a Rigidbody on to its Bullet body, by way of a BodyLink that lives as long as
 * the behaviour. Switching it on or off adds the link to the physics system or removes it. Reading
 * and pushing sync first, so they work on a body that is up to date, while moves and changed
 * values are only noted for later.
 */
#include "engine/physics/rigidbody.h"

#include "engine/physics/physics_system.h"

namespace Engine {

BEHAVIOUR(Rigidbody)

BodyLink::BodyLink(Rigidbody& body) : Owner(body), Compound(std::make_unique<btCompoundShape>()) {
    // The null is the motion state: there is none, so poses are read from the body itself.
    btRigidBody::btRigidBodyConstructionInfo settings(1.0f, nullptr, Compound.get(), {0.4f, 0.4f, 0.4f});
    // Below these for a moment, and it rests.
    settings.m_linearSleepingThreshold = 0.12f;
    settings.m_angularSleepingThreshold = 0.25f;
    Body = std::make_unique<btRigidBody>(settings);
    // OwnerOf reads this back. It points into the link, so the link must stay at its address.
    Body->setUserPointer(&Self);
}

namespace {
// With everything that the game has changed since the last step; null while the body is switched off.
btRigidBody* Prepared(BodyLink& link) {
    if (!link.IsRunning) return nullptr;
    PhysicsSystem::Current().Sync();
    return link.Body.get();
}
btRigidBody* ReadyToMove(BodyLink& link) {
    btRigidBody* body = Prepared(link);
    // Asked after the sync, because IsKinematic is as the body was last built and the game may
    // just have changed it.
    if (!body || link.IsKinematic) return nullptr;
    // Bullet doesn't move a sleeping body, so a push would have no effect until something woke it.
    body->activate(true);
    return body;
}
}

Rigidbody::Rigidbody() : _link(std::make_unique<BodyLink>(*this)) {}
Rigidbody::~Rigidbody() = default;

void Rigidbody::OnEnable() {
    PhysicsSystem::Current().Add(*_link);
}
void Rigidbody::OnDisable() {
    PhysicsSystem::Current().Remove(*_link);
}
void Rigidbody::OnValueChanged() {
    // Nothing is lost while it is off: Add marks the mass as dirty anyway.
    if (!_link->IsRunning) return;
    _link->IsMassDirty = true;
    PhysicsSystem::Current().MarkDirty(*_link);
}

bool Rigidbody::IsAtRest() const {
    const btRigidBody* body = Prepared(*_link);
    return !body || !body->isActive();
}
Vector3 Rigidbody::Velocity() const {
    // A body may fall asleep with a little speed left in Bullet, so that is hidden here. IsAtRest
    // also does the sync.
    return IsAtRest() ? Vector3{} : FromBullet(_link->Body->getLinearVelocity());
}
Vector3 Rigidbody::AngularVelocity() const {
    return IsAtRest() ? Vector3{} : FromBullet(_link->Body->getAngularVelocity());
}
Vector3 Rigidbody::VelocityAt(Vector3 point) const {
    // With a spin of 2 around z, a point 3 along x from the centre moves 6 along y faster than the
    // centre.
    return Velocity() + Cross(AngularVelocity(), point - _link->CenterInWorld().Position);
}

void Rigidbody::SetVelocity(Vector3 velocity) {
    if (btRigidBody* body = ReadyToMove(*_link)) body->setLinearVelocity(ToBullet(velocity));
}
void Rigidbody::SetAngularVelocity(Vector3 velocity) {
    if (btRigidBody* body = ReadyToMove(*_link)) body->setAngularVelocity(ToBullet(velocity));
}
void Rigidbody::AddImpulse(Vector3 impulse) {
    if (btRigidBody* body = ReadyToMove(*_link)) body->applyCentralImpulse(ToBullet(impulse));
}
void Rigidbody::AddTorqueImpulse(Vector3 impulse) {
    if (btRigidBody* body = ReadyToMove(*_link)) body->applyTorqueImpulse(ToBullet(impulse));
}
void Rigidbody::AddForce(Vector3 force) {
    if (btRigidBody* body = ReadyToMove(*_link)) body->applyCentralForce(ToBullet(force));
}
void Rigidbody::AddVelocityAt(Vector3 velocity, Vector3 point) {
    // Bullet divides the impulse by the mass again: 2 units a second at mass 4 is an impulse of 8.
    // It wants the point relative to the centre of mass.
    if (btRigidBody* body = ReadyToMove(*_link))
        body->applyImpulse(ToBullet(velocity * _mass), ToBullet(point - _link->CenterInWorld().Position));
}

void Rigidbody::MovePosition(Vector3 position) {
    // Kept until ApplyMoves takes it, so the last of several calls in a step wins.
    _link->NextPosition = position;
}
void Rigidbody::MoveRotation(const Quaternion& rotation) {
    _link->NextRotation = rotation;
}

Vector3 Rigidbody::CenterOfMass() const {
    // Called for its sync alone. While the body is off, the last known centre is used.
    Prepared(*_link);
    return Object().PointToLocal(_link->CenterInWorld().Position);
}
void Rigidbody::SetCenterOfMass(Vector3 center) {
    _link->OwnCenter = center;
    OnValueChanged();
}
void Rigidbody::ResetCenterOfMass() {
    _link->OwnCenter.reset();
    OnValueChanged();
}

}
