/*
 * Passes the game's questions and settings on to the current PhysicsSystem and keeps no state of
 * its own. The overlap questions first build a Bullet shape on the stack, which has to last only
 * for the call.
 */
#include "engine/physics/physics.h"

#include "engine/physics/physics_system.h"

namespace Engine {

std::optional<RayHit> Physics::Raycast(Vector3 origin, Vector3 direction, float maxDistance, LayerMask layers,
                                       Triggers triggers) {
    return PhysicsSystem::Current().Raycast(origin, direction, maxDistance, layers, triggers);
}

std::vector<Collider*> Physics::OverlapSphere(Vector3 center, float radius, LayerMask layers, Triggers triggers) {
    btSphereShape sphere(radius);
    return PhysicsSystem::Current().Overlap(sphere, {center, {}}, layers, triggers);
}
std::vector<Collider*> Physics::OverlapBox(Vector3 center, Vector3 size, const Quaternion& rotation, LayerMask layers,
                                           Triggers triggers) {
    // Bullet wants halves: a size of 2 becomes 1. The rotation goes into the pose, as the box
    // itself lies along the axes.
    btBoxShape box(ToBullet(size * 0.5f));
    return PhysicsSystem::Current().Overlap(box, {center, rotation}, layers, triggers);
}

Vector3 Physics::Gravity() {
    return PhysicsSystem::Current().Gravity;
}
void Physics::SetGravity(Vector3 gravity) {
    PhysicsSystem::Current().SetGravity(gravity);
}
void Physics::SetDefaultDepenetrationSpeed(float speed) {
    PhysicsSystem::Current().DepenetrationSpeed = speed;
}
bool Physics::DoLayersMeet(Layer a, Layer b) {
    return PhysicsSystem::Current().DoLayersMeet(a, b);
}
void Physics::SetLayersMeet(Layer a, Layer b, bool meet) {
    PhysicsSystem::Current().SetLayersMeet(a, b, meet);
}

}
