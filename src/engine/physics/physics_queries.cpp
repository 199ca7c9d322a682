/*
 * Answers rays and overlaps in two stages: the broadphase picks the objects whose bounds are met,
 * then each collider is tested on its own. Both questions call Sync first, so that they see the
 * scene as it is now. A body stands for several colliders, so its parts are tried one by one, each
 * at the body's pose times its own.
 */
#include "engine/physics/physics_system.h"

// What the game asks.
namespace Engine {

std::optional<RayHit> PhysicsSystem::Raycast(Vector3 origin, Vector3 direction, float maxDistance, LayerMask layers,
                                             Triggers triggers) {
    Sync();
    direction = direction.Normalized();
    // Written as a negation so that a NaN distance ends here too.
    if (direction == Vector3{} || !(maxDistance > 0.0f)) return {};
    // An endless ray ends behind everything there is.
    btVector3 low, high;
    _broadphase.getBroadphaseAabb(low, high);
    const Vector3 middle = FromBullet((low + high) * 0.5f);
    // Reaches past a ball around all bounds: if they go from -10 to 10 on each axis, half the
    // diagonal is 17.3, and from 100 away the ray ends at 118.3. The shapes need a finite length.
    maxDistance = std::min(maxDistance, Distance(origin, middle) + float((high - low).length()) * 0.5f + 1.0f);

    struct Search final : btBroadphaseRayCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            const PhysicsOwner& owner = OwnerOf(*static_cast<btCollisionObject*>(proxy->m_clientObject));
            if (owner.OfCollider) {
                Try(*owner.OfCollider, owner.OfCollider->At);
            } else {
                for (ColliderLink* part : owner.OfBody->Parts)
                    Try(*part, owner.OfBody->At * part->At);
            }
            return true;
        }
        void Try(ColliderLink& link, const Pose& at) {
            if ((Layers >> unsigned(link.Owner.Object().Layer()) & 1u) == 0) return;
            if (link.Owner.IsTrigger() && Trigger == Triggers::Ignore) return;
            const Quaternion back = at.Rotation.Inverse();
            // The pose has no scale, which is already in the shape, so distances here are the same
            // as in the world.
            const Ray local{back * (From.Origin - at.Position), back * From.Direction};
            const std::optional<ShapeHit> hit = link.Shape->Raycast(local, Nearest);
            // Of equal distances the lower Order wins, whatever order the broadphase reports in. A
            // first hit at exactly maxDistance still counts.
            if (!hit || (Found && (hit->Distance > Nearest || (hit->Distance == Nearest && link.Order > Found->Order))))
                return;
            Nearest = hit->Distance;
            Found = &link;
            Normal = at.Rotation * hit->Normal;
        }
        Ray From;
        LayerMask Layers = 0;
        Triggers Trigger = Triggers::Ignore;
        float Nearest = 0.0f;
        ColliderLink* Found = nullptr;
        Vector3 Normal;
    } search;
    search.From = {origin, direction};
    search.Layers = layers;
    search.Trigger = triggers;
    search.Nearest = maxDistance;
    const float way[] = {direction.X, direction.Y, direction.Z};
    for (int axis = 0; axis < 3; ++axis) {
        // Bullet's test of the bounds reads these fields and doesn't fill them in itself. The
        // large number stands in for dividing by zero, and the sign picks which bound is met
        // first.
        search.m_rayDirectionInverse[axis] = way[axis] == 0.0f ? btScalar(BT_LARGE_FLOAT) : 1.0f / way[axis];
        search.m_signs[axis] = search.m_rayDirectionInverse[axis] < 0.0f;
    }
    search.m_lambda_max = maxDistance;
    _broadphase.rayTest(ToBullet(origin), ToBullet(origin + direction * maxDistance), search);
    if (!search.Found) return {};
    return RayHit{&search.Found->Owner, origin + direction * search.Nearest, search.Normal.Normalized(),
                  search.Nearest};
}

std::vector<Collider*> PhysicsSystem::Overlap(btCollisionShape& shape, const Pose& at, LayerMask layers,
                                              Triggers triggers) {
    Sync();
    struct Candidates final : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            Objects.push_back(static_cast<btCollisionObject*>(proxy->m_clientObject));
            return true;
        }
        std::vector<btCollisionObject*> Objects;
    } candidates;
    btVector3 low, high;
    // A rough choice by bounds; a turned box has larger ones than itself, so the candidates still
    // need the exact test.
    shape.getAabb(ToBullet(at), low, high);
    _broadphase.aabbTest(low, high, candidates);

    struct Touching final : btCollisionWorld::ContactResultCallback {
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                                 const btCollisionObjectWrapper*, int, int) override {
            // Bullet may also report points with a gap between the two; only zero or less counts
            // as touching.
            IsTouching = IsTouching || point.getDistance() <= 0.0f;
            return 0.0f;
        }
        bool IsTouching = false;
    };
    std::vector<ColliderLink*> found;
    btCollisionObject probe;
    probe.setCollisionShape(&shape);
    probe.setWorldTransform(ToBullet(at));
    const auto tryOne = [&](ColliderLink& link, const Pose& place) {
        if ((layers >> unsigned(link.Owner.Object().Layer()) & 1u) == 0) return;
        if (link.Owner.IsTrigger() && triggers == Triggers::Ignore) return;
        // A passing object for this one collider. Testing the body's whole compound wouldn't tell
        // which part was touched.
        btCollisionObject other;
        other.setCollisionShape(&link.Shape->Bullet());
        other.setWorldTransform(ToBullet(place));
        Touching touching;
        _world->contactPairTest(&probe, &other, touching);
        if (touching.IsTouching) found.push_back(&link);
    };
    for (btCollisionObject* object : candidates.Objects) {
        const PhysicsOwner& owner = OwnerOf(*object);
        if (owner.OfCollider) {
            tryOne(*owner.OfCollider, owner.OfCollider->At);
        } else {
            for (ColliderLink* part : owner.OfBody->Parts)
                tryOne(*part, owner.OfBody->At * part->At);
        }
    }
    // The broadphase gives no dependable order, so the result is sorted by Order.
    std::ranges::sort(found, {}, &ColliderLink::Order);
    std::vector<Collider*> colliders;
    for (ColliderLink* link : found)
        colliders.push_back(&link->Owner);
    return colliders;
}

}
