/*
 * Sets up the Bullet world and keeps account of the colliders and bodies that are switched on. Add
 * and Remove enter and drop their links, and MarkDirty queues a link once, for Sync to bring up to
 * date. Pairs pass several gates: StillFilter in the broadphase, needsCollision before contacts
 * are computed, and needsResponse before they are solved. The lists hold bare pointers, so Remove
 * has to clear a link out of each of them. Whatever leaves the world first wakes the dynamic
 * bodies around it.
 */
#include "engine/physics/physics_system.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include <algorithm>

#include "engine/scene/access.h"

namespace Engine {

namespace {

PhysicsSystem* current = nullptr;

// The solid parts of a body share one Bullet object, so the layer of the body's object counts for
// them and not their own.
Layer LayerOf(const PhysicsOwner& owner) {
    return owner.OfBody ? owner.OfBody->Owner.Object().Layer() : owner.OfCollider->Owner.Object().Layer();
}
// A trigger has an object of its own even when it belongs to a body, and this leads to that body.
// Null for scenery.
BodyLink* BodyOf(const PhysicsOwner& owner) {
    return owner.OfBody ? owner.OfBody : owner.OfCollider->Body;
}
bool IsDynamic(const btCollisionObject& object) {
    return !object.isStaticOrKinematicObject();
}
// Scenery that never moved. Two of these need not know of each other.
bool IsStill(const btCollisionObject& object) {
    const PhysicsOwner& owner = OwnerOf(object);
    return !owner.OfBody && !owner.OfCollider->Body && !owner.OfCollider->HasMoved;
}

// Flat neighbours of a mesh count as one face: nothing stumbles over the edge between them.
bool SmoothEdges(btManifoldPoint& point, const btCollisionObjectWrapper* first, int firstPart, int firstIndex,
                 const btCollisionObjectWrapper* second, int secondPart, int secondIndex) {
    // While a mesh is tested, its side shows the single triangle. Either side may be the mesh, and
    // Bullet's helper wants the triangle first, with that side's part and index.
    if (first->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
        btAdjustInternalEdgeContacts(point, first, second, firstPart, firstIndex);
    else if (second->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
        btAdjustInternalEdgeContacts(point, second, first, secondPart, secondIndex);
    return true;
}

}

class PhysicsSystem::Dispatcher final : public btCollisionDispatcher {
public:
    Dispatcher(btCollisionConfiguration* configuration, const PhysicsSystem& system)
        : btCollisionDispatcher(configuration), _system(system) {}

    bool needsCollision(const btCollisionObject* a, const btCollisionObject* b) override {
        // Bullet then leaves the contacts of the pair as they were, so StudyContacts still finds
        // the touch of two sleepers.
        if (_system.IsIdle(*a) && _system.IsIdle(*b)) return false;
        if (IsTrigger(*a) || IsTrigger(*b)) {
            const BodyLink* body = BodyOf(OwnerOf(*a));
            // A body doesn't set off its own triggers. The test for null keeps two colliders
            // without a body from passing as parts of the same one.
            if (body && body == BodyOf(OwnerOf(*b))) return false;
        } else if (!IsDynamic(*a) && !IsDynamic(*b)) {
            // Neither could be pushed. Triggers took the branch above, so they do notice static
            // and kinematic objects.
            return false;
        }
        return _system.DoLayersMeet(LayerOf(OwnerOf(*a)), LayerOf(OwnerOf(*b)));
    }
    // Doesn't ask whether the two are idle: StudyContacts calls this for sleeping pairs too, and a
    // no would end their touch.
    bool needsResponse(const btCollisionObject* a, const btCollisionObject* b) override {
        return !IsTrigger(*a) && !IsTrigger(*b) && (IsDynamic(*a) || IsDynamic(*b)) &&
               _system.DoLayersMeet(LayerOf(OwnerOf(*a)), LayerOf(OwnerOf(*b)));
    }

private:
    const PhysicsSystem& _system;
};

// With a callback set, Bullet asks it in place of comparing its own groups and masks. Layers are
// therefore left to the dispatcher.
struct PhysicsSystem::StillFilter final : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        return !IsStill(*static_cast<btCollisionObject*>(a->m_clientObject)) ||
               !IsStill(*static_cast<btCollisionObject*>(b->m_clientObject));
    }
};

// Bullet keeps bare pointers to all four, so they have to outlive the world, and the dispatcher
// must exist before it.
PhysicsSystem::DynamicsWorld::DynamicsWorld(PhysicsSystem& system)
    : btDiscreteDynamicsWorld(system._dispatcher.get(), &system._broadphase, &system._solver, &system._configuration),
      _system(system) {}

WORLD_SYSTEM(PhysicsSystem, 10)

PhysicsSystem::PhysicsSystem(World&) {
    // One row of 32 bits for each layer. All meet at first, then the three for the screen are
    // taken out, even against each other.
    _meets.fill(~0u);
    for (const Layer screen : {Layer::Ui, Layer::UiModel, Layer::PlayerFacePreview})
        for (unsigned other = 0; other < 32; ++other)
            SetLayersMeet(screen, Layer(other), false);

    _dispatcher = std::make_unique<Dispatcher>(&_configuration, *this);
    // Bullet looks these up by the ordered pair of shape types, so both orders are registered.
    _dispatcher->registerCollisionCreateFunc(CAPSULE_SHAPE_PROXYTYPE, TRIANGLE_MESH_SHAPE_PROXYTYPE, &_capsuleOnMesh);
    _dispatcher->registerCollisionCreateFunc(TRIANGLE_MESH_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE, &_capsuleOnMesh);
    _filter = std::make_unique<StillFilter>();
    _broadphase.getOverlappingPairCache()->setOverlapFilterCallback(_filter.get());
    _world = std::make_unique<DynamicsWorld>(*this);
    _world->setGravity(ToBullet(Gravity));
    // Bullet then renews the bounds of active objects only. Whoever moves a static or sleeping one
    // must renew its bounds too.
    _world->setForceUpdateAllAabbs(false);
    btContactSolverInfo& settings = _world->getSolverInfo();
    // Overlaps are parted without leaving speed behind.
    settings.m_splitImpulsePenetrationThreshold = 0.0f;
    // By itself Bullet takes the fastest code that the processor has, and that differs in the last digits.
    _solver.setConstraintRowSolverGeneric(_solver.getScalarConstraintRowSolverGeneric());
    _solver.setConstraintRowSolverLowerLimit(_solver.getScalarConstraintRowSolverLowerLimit());
    // This and the time below are globals of Bullet, shared by all worlds. Bullet calls this one
    // only if one of the two objects has the flag for custom material callbacks.
    gContactAddedCallback = SmoothEdges;
    // Seconds that a body must stay below its sleeping thresholds before it may sleep.
    gDeactivationTime = 0.4f;
    current = this;
}

PhysicsSystem::~PhysicsSystem() {
    current = nullptr;
}

PhysicsSystem& PhysicsSystem::Current() {
    if (!current) throw InvalidOperationException("There is no world.");
    return *current;
}

void PhysicsSystem::SetLayersMeet(Layer a, Layer b, bool meet) {
    const auto set = [this, meet](Layer from, Layer to) {
        // Layer 5 is bit 32 in the row of the other layer. DoLayersMeet reads just one row, so
        // both directions have to be written.
        const std::uint32_t bit = 1u << unsigned(to);
        _meets[std::size_t(from)] = meet ? _meets[std::size_t(from)] | bit : _meets[std::size_t(from)] & ~bit;
    };
    set(a, b);
    set(b, a);
}

void PhysicsSystem::SetGravity(Vector3 gravity) {
    Gravity = gravity;
    _world->setGravity(ToBullet(gravity));
    // Bullet gives the new gravity to active bodies only, so all are queued, sleepers included.
    for (BodyLink* body : _bodies)
        MarkDirty(*body);
}

bool PhysicsSystem::IsIdle(const btCollisionObject& object) const {
    const PhysicsOwner& owner = OwnerOf(object);
    // A collider last changed at step 8 is looked at in step 8 and idle from step 9 on. A body
    // goes by its sleep state instead.
    if (owner.OfCollider) return owner.OfCollider->ChangedAt < _step;
    return !object.isActive();
}

void PhysicsSystem::Add(ColliderLink& link) {
    link.Order = BehaviourAccess::Order(link.Owner);
    link.IsRunning = true;
    link.IsShapeDirty = true;
    link.HasMoved = false;
    _collidersOf[&link.Owner.Object()].push_back(&link);
    ObjectAccess::WatchPlace(link.Owner.Object());
    // Must follow IsRunning, since MarkDirty ignores a link that doesn't run.
    MarkDirty(link);
}

void PhysicsSystem::Remove(ColliderLink& link) {
    // Lets a second call pass without effect, so WatchPlace and LeavePlace stay in balance.
    if (!std::exchange(link.IsRunning, false)) return;
    SceneObject& object = link.Owner.Object();
    ObjectAccess::LeavePlace(object);
    std::vector<ColliderLink*>& there = _collidersOf[&object];
    std::erase(there, &link);
    // Ends the life of the vector that "there" refers to, so it isn't used after this.
    if (there.empty()) _collidersOf.erase(&object);
    if (std::exchange(link.IsListed, false)) std::erase(_dirtyColliders, &link);

    // Whoever touched it hears that it left.
    std::erase_if(_touches, [&](const Touch& touch) {
        if (touch.First != &link && touch.Second != &link) return false;
        // Waits in _events for the next Tell. A solid touch is dropped without a word.
        if (touch.IsTrigger) _events.push_back(Event::Of(touch, Event::Kind::TriggerExit));
        return true;
    });
    TakeOut(link);
    // For a part of a compound this is what takes it out; TakeOut above finds no object of its
    // own.
    SetBody(link, nullptr);
}

void PhysicsSystem::MarkDirty(ColliderLink& link) {
    // IsRunning is asked first, so a link that is off isn't flagged as listed without being in the
    // list.
    if (!link.IsRunning || std::exchange(link.IsListed, true)) return;
    _dirtyColliders.push_back(&link);
}

void PhysicsSystem::Add(BodyLink& link) {
    SceneObject& object = link.Owner.Object();
    link.Order = BehaviourAccess::Order(link.Owner);
    link.IsRunning = true;
    link.IsMassDirty = true;
    link.PlaceVersion = object.PlaceVersion();
    link.At = {object.Position(), object.Rotation()};
    // Moves asked for while the body was off are dropped here, or it would jump at the next step.
    link.NextPosition.reset();
    link.NextRotation.reset();
    link.Body->setLinearVelocity({0, 0, 0});
    link.Body->setAngularVelocity({0, 0, 0});
    _bodyOf[&object] = &link;
    // Keeps the list sorted by Order, so bodies are moved and read back in the same order whenever
    // they were added.
    _bodies.insert(std::ranges::upper_bound(_bodies, link.Order, {}, &BodyLink::Order), &link);
    ObjectAccess::WatchPlace(object);
    MarkDirty(link);
    // Colliders that were there first may be its own.
    for (Collider* collider : object.FindAll<Collider>())
        MarkDirty(*collider->_link);
}

void PhysicsSystem::Remove(BodyLink& link) {
    if (!std::exchange(link.IsRunning, false)) return;
    ObjectAccess::LeavePlace(link.Owner.Object());
    _bodyOf.erase(&link.Owner.Object());
    std::erase(_bodies, &link);
    if (std::exchange(link.IsListed, false)) std::erase(_dirtyBodies, &link);
    TakeOut(link);
    // A copy, because SetBody erases from link.Colliders. Each collider is queued to look for
    // another body.
    for (ColliderLink* collider : std::vector(link.Colliders)) {
        SetBody(*collider, nullptr);
        MarkDirty(*collider);
    }
}

void PhysicsSystem::MarkDirty(BodyLink& link) {
    if (!link.IsRunning || std::exchange(link.IsListed, true)) return;
    _dirtyBodies.push_back(&link);
}

void PhysicsSystem::SetBody(ColliderLink& link, BodyLink* body) {
    if (link.Body == body) return;
    if (BodyLink* before = std::exchange(link.Body, body)) {
        std::erase(before->Colliders, &link);
        if (link.IsPart) {
            // The compound still names it: out with it now, and anew at the next look.
            TakeOut(*before);
            // Mass and centre were worked out with this part. While the body itself is being
            // removed MarkDirty does nothing, as IsRunning is already false.
            before->IsMassDirty = true;
            MarkDirty(*before);
        }
    }
    link.IsPart = false;
    if (body) body->Colliders.push_back(&link);
}

void PhysicsSystem::TakeOut(ColliderLink& link) {
    if (!link.Object) return;
    // Nothing rests on a trigger. Waking comes before the removal, which takes away the bounds
    // that it searches by.
    if (!IsTrigger(*link.Object)) WakeAround(*link.Object);
    _world->removeCollisionObject(link.Object.get());
    // Freed only after the world has let go of its pointer.
    link.Object.reset();
}

void PhysicsSystem::TakeOut(BodyLink& link) {
    if (!std::exchange(link.IsInWorld, false)) return;
    WakeAround(*link.Body);
    _world->removeRigidBody(link.Body.get());
}

// What rests on something must notice that it goes.
void PhysicsSystem::WakeAround(const btCollisionObject& object) {
    struct Waker final : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            auto* other = static_cast<btCollisionObject*>(proxy->m_clientObject);
            if (IsDynamic(*other)) other->activate(true);
            // Forced, so that it works whatever state the body is in. Returning true goes on to
            // the next one.
            return true;
        }
    } waker;
    // Resting bodies may keep a small gap, so the bounds are widened by 0.05 on each side.
    const btVector3 around(0.05f, 0.05f, 0.05f);
    if (const btBroadphaseProxy* proxy = object.getBroadphaseHandle())
        _broadphase.aabbTest(proxy->m_aabbMin - around, proxy->m_aabbMax + around, waker);
}

}
