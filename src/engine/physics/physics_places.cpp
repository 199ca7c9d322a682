/*
 * Carries changes of scene objects over to Bullet's world. Sync turns moved objects into dirty
 * colliders and bodies, then refreshes the colliders before the bodies, because a collider that
 * changes its shape or its place in a body makes that body dirty as well. A solid collider under a
 * body becomes a part of the body's compound shape; triggers, and colliders without a body, get a
 * collision object of their own. Rebuild puts a body together from its parts, and Place only moves
 * it.
 */
#include "engine/physics/physics_system.h"
#include "engine/scene/access.h"

// Brings shapes and bodies in line with the scene.
namespace Engine {

void PhysicsSystem::Sync() {
    if (_isSyncing) return;
    _isSyncing = true;
    ObjectAccess::TakeMoved(_moved);
    for (SceneObject* object : _moved) {
        if (const auto body = _bodyOf.find(object); body != _bodyOf.end()) {
            // Physics itself moved it when nothing changed since.
            if (body->second->PlaceVersion != object->PlaceVersion()) MarkDirty(*body->second);
        }
        if (const auto colliders = _collidersOf.find(object); colliders != _collidersOf.end()) {
            object->PlaceVersion();
            for (ColliderLink* collider : colliders->second)
                MarkDirty(*collider);
        }
    }
    // By index, as a refresh may add to the list while it is being walked; the same goes for the
    // bodies below.
    for (std::size_t i = 0; i < _dirtyColliders.size(); ++i) {
        _dirtyColliders[i]->IsListed = false;
        Refresh(*_dirtyColliders[i]);
    }
    _dirtyColliders.clear();
    for (std::size_t i = 0; i < _dirtyBodies.size(); ++i) {
        // Taken back before the refresh, which can mark this very body again when its colliders
        // change.
        _dirtyBodies[i]->IsListed = false;
        Refresh(*_dirtyBodies[i]);
    }
    _dirtyBodies.clear();
    _isSyncing = false;
}

void PhysicsSystem::Refresh(ColliderLink& link) {
    // The body comes first: whether the collider is a part, and whether it must be convex, depends
    // on it.
    FindBody(link);
    const bool isNew = RefreshShape(link);
    if (!link.Shape) return;
    if (link.IsPart)
        PlaceInBody(link, isNew);
    else
        PlaceInWorld(link);
}

// The nearest above it.
void PhysicsSystem::FindBody(ColliderLink& link) {
    // Begins at the object itself, so a body on the same object wins over any further up.
    const SceneObject& object = link.Owner.Object();
    BodyLink* body = nullptr;
    for (const SceneObject* above = &object; above && !body; above = above->Parent())
        if (const auto found = _bodyOf.find(const_cast<SceneObject*>(above)); found != _bodyOf.end())
            body = found->second;
    if (body == link.Body) return;
    TakeOut(link);
    SetBody(link, body);
}

// Whether it has another shape from now on.
bool PhysicsSystem::RefreshShape(ColliderLink& link) {
    const Collider& collider = link.Owner;
    BodyLink* body = link.Body;
    const bool isPart = body && !collider.IsTrigger();
    // Only colliders without a body or under a kinematic one may keep a shape that isn't convex,
    // and only if they aren't triggers.
    const bool mustBeConvex = collider.IsTrigger() || (body && !body->Owner.IsKinematic());
    const Vector3 scale = ObjectAccess::WorldScaleOf(collider.Object());
    if (isPart != link.IsPart || mustBeConvex != link.IsConvexOnly || Distance(scale, link.Scale) > 1e-5f)
        link.IsShapeDirty = true;
    if (!std::exchange(link.IsShapeDirty, false)) return false;
    TakeOut(link);
    // Asks for the old state and the new, so the body is rebuilt both when a part joins and when
    // one leaves. It is taken out before the shape is replaced, since its compound refers to the
    // shapes of its parts.
    if (link.IsPart || isPart) {
        TakeOut(*body);
        body->IsMassDirty = true;
        MarkDirty(*body);
    }
    link.IsPart = isPart;
    link.IsConvexOnly = mustBeConvex;
    link.Scale = scale;
    link.Shape = collider.MakeShape(scale, mustBeConvex);
    return true;
}

void PhysicsSystem::PlaceInBody(ColliderLink& link, bool isNew) {
    const Collider& collider = link.Owner;
    const SceneObject& object = collider.Object();
    BodyLink& body = *link.Body;
    // Worked out along the tree, not from places in the world: those shake in the last digits as the body moves.
    Vector3 position = Scale(collider.Center(), object.LocalScale());
    Pose at{{}, collider.ShapeRotation()};
    // Each step goes from an object's space to its parent's: turn, shift, then the parent's scale.
    // A child at (1, 0, 0) under a body with a scale of 2 ends up at (2, 0, 0). For a collider on
    // the body's own object the loop doesn't run.
    for (const SceneObject* step = &object; step != &body.Owner.Object(); step = step->Parent()) {
        at.Rotation = step->LocalRotation() * at.Rotation;
        position = Scale(step->LocalRotation() * position + step->LocalPosition(), step->Parent()->LocalScale());
    }
    if (const SceneObject* above = body.Owner.Object().Parent())
        position = Scale(position, ObjectAccess::WorldScaleOf(*above));
    at.Position = position;
    // Compared with the last place that was accepted, so small shifts can't add up unnoticed.
    // Without this, tiny differences would rebuild the body.
    if (!isNew && Distance(at.Position, link.At.Position) < 1e-5f && Angle(at.Rotation, link.At.Rotation) < 0.01f)
        return;
    link.At = at;
    body.IsMassDirty = true;
    MarkDirty(body);
}

void PhysicsSystem::PlaceInWorld(ColliderLink& link) {
    const Collider& collider = link.Owner;
    const SceneObject& object = collider.Object();
    const Pose at{object.PointToWorld(collider.Center()), object.Rotation() * collider.ShapeRotation()};
    if (link.Object && at == link.At) return;
    if (link.Object && !link.Body && !link.HasMoved) {
        // From now on it meets other scenery too.
        link.HasMoved = true;
        TakeOut(link);
    }
    link.At = at;
    link.ChangedAt = _step + 1;
    // Read only after the possible TakeOut above, which can change the answer.
    const bool isInWorld = link.Object != nullptr;
    if (!isInWorld) {
        link.Object = std::make_unique<btCollisionObject>();
        btCollisionObject& made = *link.Object;
        made.setCollisionShape(&link.Shape->Bullet());
        made.setUserPointer(&link.Self);
        made.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT |
                               (collider.IsTrigger() ? btCollisionObject::CF_NO_CONTACT_RESPONSE
                                                     : btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK));
        // Bullet skips pairs in which neither side is active, so scenery costs nothing beside
        // sleeping bodies.
        made.forceActivationState(ISLAND_SLEEPING);
    } else if (!collider.IsTrigger()) {
        // Before the new transform is set, so that it starts from the old place, where something
        // may have rested on it.
        WakeAround(*link.Object);
    }
    link.Object->setWorldTransform(ToBullet(at));
    // Both ways take the bounds from the transform, which is why that is set first.
    if (isInWorld)
        _world->updateSingleAabb(link.Object.get());
    else
        _world->addCollisionObject(link.Object.get(), 1, -1);
}

void PhysicsSystem::Refresh(BodyLink& link) {
    const SceneObject& object = link.Owner.Object();
    if (link.PlaceVersion != object.PlaceVersion()) {
        link.PlaceVersion = object.PlaceVersion();
        link.At = {object.Position(), object.Rotation()};
        link.HasMoved = true;
        // Bullet's body still stands at its old place here; Place moves it further down.
        if (link.IsInWorld) WakeAround(*link.Body);
    }
    if (link.IsKinematic != link.Owner.IsKinematic()) {
        // Its meshes may need another shape.
        for (ColliderLink* collider : std::vector(link.Colliders))
            Refresh(*collider);
        link.IsMassDirty = true;
    }
    if (std::exchange(link.IsMassDirty, false) || !link.IsInWorld) Rebuild(link);
    Place(link);

    // Comes after Rebuild, because Bullet sets the world's gravity when a body is added and turns
    // gravity into a force by the mass it has at that time.
    const bool hasGravity = link.Owner.UsesGravity();
    link.Body->setFlags(hasGravity ? 0 : BT_DISABLE_WORLD_GRAVITY);
    link.Body->setGravity(hasGravity ? ToBullet(Gravity) : btVector3(0, 0, 0));
}

void PhysicsSystem::Rebuild(BodyLink& link) {
    TakeOut(link);
    btRigidBody& body = *link.Body;
    link.IsKinematic = link.Owner.IsKinematic();
    link.Parts.clear();
    for (ColliderLink* collider : link.Colliders)
        if (collider->IsPart && collider->Shape) link.Parts.push_back(collider);
    // A fixed order, so that the same parts always give the same compound.
    std::ranges::sort(link.Parts, {}, &ColliderLink::Order);

    link.Center = {};
    btVector3 inertia(0.4f, 0.4f, 0.4f);
    // Bullet takes a mass of 0 for something that can't be moved.
    const float mass = std::max(link.Owner.Mass(), 1e-4f);
    if (!link.IsKinematic && !link.Parts.empty()) {
        btCompoundShape whole;
        std::vector<btScalar> masses;
        float volume = 0.0f;
        for (const ColliderLink* part : link.Parts)
            volume += part->Shape->Volume();
        for (const ColliderLink* part : link.Parts) {
            whole.addChildShape(ToBullet(part->At), &part->Shape->Bullet());
            // By volume: a mass of 10 over volumes of 1 and 3 gives 2.5 and 7.5. If no part has a
            // volume, all get the same.
            masses.push_back(volume > 0.0f ? mass * part->Shape->Volume() / volume : mass / float(link.Parts.size()));
        }
        btTransform center;
        whole.calculatePrincipalAxisTransform(masses.data(), center, inertia);
        link.Center = FromBullet(center);
    }
    // Replaces the position alone; the axes found above stay.
    if (link.OwnCenter) link.Center.Position = Scale(*link.OwnCenter, ObjectAccess::WorldScaleOf(link.Owner.Object()));

    link.Compound = std::make_unique<btCompoundShape>(true, int(link.Parts.size()));
    // A Bullet body has its centre of mass at its origin, so the parts shift the other way: with
    // the centre at (0, 1, 0), a part at (0, 3, 0) goes to (0, 2, 0).
    const Pose toCenter = link.Center.Inverse();
    for (const ColliderLink* part : link.Parts)
        link.Compound->addChildShape(ToBullet(toCenter * part->At), &part->Shape->Bullet());
    body.setCollisionShape(link.Compound.get());
    body.setMassProps(link.IsKinematic ? 0.0f : mass, link.IsKinematic ? btVector3(0, 0, 0) : inertia);
    // After setMassProps, which marks a body without mass as static; this replaces all of those
    // flags.
    body.setCollisionFlags((link.IsKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0) |
                           btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    if (link.IsKinematic) {
        body.setLinearVelocity({0, 0, 0});
        body.setAngularVelocity({0, 0, 0});
    }
    Place(link);
    _world->addRigidBody(&body, 1, -1);
    body.activate(true);
    link.IsInWorld = true;
    link.HasMoved = true;
}

// Jumps there: a kinematic body gets no speed from it.
void PhysicsSystem::Place(BodyLink& link) {
    const btTransform at = ToBullet(link.CenterInWorld());
    link.Body->setWorldTransform(at);
    // Bullet gets a kinematic body's speed from the difference between these two transforms, so
    // they have to be equal.
    link.Body->setInterpolationWorldTransform(at);
    link.Body->updateInertiaTensor();
    if (!link.IsInWorld) return;
    link.Body->activate(true);
    _world->updateSingleAabb(link.Body.get());
}

}
