#include "engine/physics/physics_system.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include <algorithm>

#include "engine/scene/access.h"

namespace Engine {

namespace {

PhysicsSystem* current = nullptr;

const PhysicsOwner& OwnerOf(const btCollisionObject& object) {
    return *static_cast<const PhysicsOwner*>(object.getUserPointer());
}
Layer LayerOf(const PhysicsOwner& owner) {
    return owner.OfBody ? owner.OfBody->Owner.Object().Layer() : owner.OfCollider->Owner.Object().Layer();
}
BodyLink* BodyOf(const PhysicsOwner& owner) {
    return owner.OfBody ? owner.OfBody : owner.OfCollider->Body;
}
bool IsTrigger(const btCollisionObject& object) {
    return !object.hasContactResponse();
}
bool IsDynamic(const btCollisionObject& object) {
    return !object.isStaticOrKinematicObject();
}
// Scenery that never moved. Two of these need not know of each other.
bool IsStill(const btCollisionObject& object) {
    const PhysicsOwner& owner = OwnerOf(object);
    return !owner.OfBody && !owner.OfCollider->Body && !owner.OfCollider->HasMoved;
}

// Points name the child of a compound, or a triangle when the child is a mesh.
ColliderLink* ColliderOf(const btCollisionObject& object, int part, int index) {
    const PhysicsOwner& owner = OwnerOf(object);
    if (owner.OfCollider) return owner.OfCollider;
    const std::vector<ColliderLink*>& parts = owner.OfBody->Parts;
    if (part < 0 && index >= 0 && index < int(parts.size())) return parts[std::size_t(index)];
    for (ColliderLink* each : parts)
        if (each->Shape->Bullet().isConcave()) return each;
    return parts.empty() ? nullptr : parts.front();
}

// Gives all points of two colliders what their surfaces are like, and says how near the nearest is.
float SetUpContacts(btPersistentManifold& manifold, const Collider& a, const Collider& b, float deepestParted) {
    float nearest = std::numeric_limits<float>::infinity();
    const float friction = std::sqrt(std::max(a.Friction() * b.Friction(), 0.0f));
    const float bounce = std::max(a.Bounce(), b.Bounce());
    for (int point = 0; point < manifold.getNumContacts(); ++point) {
        btManifoldPoint& contact = manifold.getContactPoint(point);
        nearest = std::min(nearest, contact.getDistance());
        contact.m_combinedFriction = friction;
        contact.m_combinedRestitution = bounce;
        contact.m_distance1 = std::max(contact.m_distance1, -deepestParted);
    }
    return nearest;
}

// Flat neighbours of a mesh count as one face: nothing stumbles over the edge between them.
bool SmoothEdges(btManifoldPoint& point, const btCollisionObjectWrapper* first, int firstPart, int firstIndex,
                 const btCollisionObjectWrapper* second, int secondPart, int secondIndex) {
    if (first->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
        btAdjustInternalEdgeContacts(point, first, second, firstPart, firstIndex);
    else if (second->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)
        btAdjustInternalEdgeContacts(point, second, first, secondPart, secondIndex);
    return true;
}

}

// --- what Bullet asks

class PhysicsSystem::Dispatcher final : public btCollisionDispatcher {
public:
    Dispatcher(btCollisionConfiguration* configuration, const PhysicsSystem& system)
        : btCollisionDispatcher(configuration), _system(system) {}

    bool needsCollision(const btCollisionObject* a, const btCollisionObject* b) override {
        if (_system.IsIdle(*a) && _system.IsIdle(*b)) return false;
        if (IsTrigger(*a) || IsTrigger(*b)) {
            const BodyLink* body = BodyOf(OwnerOf(*a));
            if (body && body == BodyOf(OwnerOf(*b))) return false;
        } else if (!IsDynamic(*a) && !IsDynamic(*b)) {
            return false;
        }
        return _system.DoLayersMeet(LayerOf(OwnerOf(*a)), LayerOf(OwnerOf(*b)));
    }
    bool needsResponse(const btCollisionObject* a, const btCollisionObject* b) override {
        return !IsTrigger(*a) && !IsTrigger(*b) && (IsDynamic(*a) || IsDynamic(*b)) &&
               _system.DoLayersMeet(LayerOf(OwnerOf(*a)), LayerOf(OwnerOf(*b)));
    }

private:
    const PhysicsSystem& _system;
};

struct PhysicsSystem::StillFilter final : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        return !IsStill(*static_cast<btCollisionObject*>(a->m_clientObject)) ||
               !IsStill(*static_cast<btCollisionObject*>(b->m_clientObject));
    }
};

class PhysicsSystem::DynamicsWorld final : public btDiscreteDynamicsWorld {
public:
    DynamicsWorld(PhysicsSystem& system)
        : btDiscreteDynamicsWorld(system._dispatcher.get(), &system._broadphase, &system._solver,
                                  &system._configuration),
          _system(system) {}

    // Exactly one step of exactly this length.
    void Step(float seconds) {
        saveKinematicState(seconds);
        applyGravity();
        internalSingleStepSimulation(seconds);
        clearForces();
    }
    void solveConstraints(btContactSolverInfo& info) override {
        _system.StudyContacts(info.m_timeStep);
        btDiscreteDynamicsWorld::solveConstraints(info);
    }

private:
    PhysicsSystem& _system;
};

// --- the world

WORLD_SYSTEM(PhysicsSystem, 10)

PhysicsSystem::PhysicsSystem(World&) {
    _meets.fill(~0u);
    for (const Layer screen : {Layer::Ui, Layer::UiModel, Layer::PlayerFacePreview})
        for (unsigned other = 0; other < 32; ++other)
            SetLayersMeet(screen, Layer(other), false);

    _dispatcher = std::make_unique<Dispatcher>(&_configuration, *this);
    _dispatcher->registerCollisionCreateFunc(CAPSULE_SHAPE_PROXYTYPE, TRIANGLE_MESH_SHAPE_PROXYTYPE, &_capsuleOnMesh);
    _dispatcher->registerCollisionCreateFunc(TRIANGLE_MESH_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE, &_capsuleOnMesh);
    _filter = std::make_unique<StillFilter>();
    _broadphase.getOverlappingPairCache()->setOverlapFilterCallback(_filter.get());
    _world = std::make_unique<DynamicsWorld>(*this);
    _world->setGravity(ToBullet(Gravity));
    _world->setForceUpdateAllAabbs(false);
    btContactSolverInfo& settings = _world->getSolverInfo();
    // Overlaps are parted without leaving speed behind.
    settings.m_splitImpulsePenetrationThreshold = 0.0f;
    // By itself Bullet takes the fastest code that the processor has, and that differs in the last digits.
    _solver.setConstraintRowSolverGeneric(_solver.getScalarConstraintRowSolverGeneric());
    _solver.setConstraintRowSolverLowerLimit(_solver.getScalarConstraintRowSolverLowerLimit());
    gContactAddedCallback = SmoothEdges;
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
        const std::uint32_t bit = 1u << unsigned(to);
        _meets[std::size_t(from)] = meet ? _meets[std::size_t(from)] | bit : _meets[std::size_t(from)] & ~bit;
    };
    set(a, b);
    set(b, a);
}

void PhysicsSystem::SetGravity(Vector3 gravity) {
    Gravity = gravity;
    _world->setGravity(ToBullet(gravity));
    for (BodyLink* body : _bodies)
        MarkDirty(*body);
}

bool PhysicsSystem::IsIdle(const btCollisionObject& object) const {
    const PhysicsOwner& owner = OwnerOf(object);
    if (owner.OfCollider) return owner.OfCollider->ChangedAt < _step;
    return !object.isActive();
}

// --- coming and going

void PhysicsSystem::Add(ColliderLink& link) {
    link.Order = BehaviourAccess::Order(link.Owner);
    link.IsRunning = true;
    link.IsShapeDirty = true;
    link.HasMoved = false;
    _collidersOf[&link.Owner.Object()].push_back(&link);
    ObjectAccess::WatchPlace(link.Owner.Object());
    MarkDirty(link);
}

void PhysicsSystem::Remove(ColliderLink& link) {
    if (!std::exchange(link.IsRunning, false)) return;
    SceneObject& object = link.Owner.Object();
    ObjectAccess::LeavePlace(object);
    std::vector<ColliderLink*>& there = _collidersOf[&object];
    std::erase(there, &link);
    if (there.empty()) _collidersOf.erase(&object);
    if (std::exchange(link.IsListed, false)) std::erase(_dirtyColliders, &link);

    // Whoever touched it hears that it left.
    std::erase_if(_touches, [&](const Touch& touch) {
        if (touch.First != &link && touch.Second != &link) return false;
        if (touch.IsTrigger) _events.push_back(Event::Of(touch, Event::Kind::TriggerExit));
        return true;
    });
    TakeOut(link);
    SetBody(link, nullptr);
}

void PhysicsSystem::MarkDirty(ColliderLink& link) {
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
    link.NextPosition.reset();
    link.NextRotation.reset();
    link.Body->setLinearVelocity({0, 0, 0});
    link.Body->setAngularVelocity({0, 0, 0});
    _bodyOf[&object] = &link;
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
            before->IsMassDirty = true;
            MarkDirty(*before);
        }
    }
    link.IsPart = false;
    if (body) body->Colliders.push_back(&link);
}

void PhysicsSystem::TakeOut(ColliderLink& link) {
    if (!link.Object) return;
    if (!IsTrigger(*link.Object)) WakeAround(*link.Object);
    _world->removeCollisionObject(link.Object.get());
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
            return true;
        }
    } waker;
    const btVector3 around(0.05f, 0.05f, 0.05f);
    if (const btBroadphaseProxy* proxy = object.getBroadphaseHandle())
        _broadphase.aabbTest(proxy->m_aabbMin - around, proxy->m_aabbMax + around, waker);
}

// --- in line with the scene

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
    for (std::size_t i = 0; i < _dirtyColliders.size(); ++i) {
        _dirtyColliders[i]->IsListed = false;
        Refresh(*_dirtyColliders[i]);
    }
    _dirtyColliders.clear();
    for (std::size_t i = 0; i < _dirtyBodies.size(); ++i) {
        _dirtyBodies[i]->IsListed = false;
        Refresh(*_dirtyBodies[i]);
    }
    _dirtyBodies.clear();
    _isSyncing = false;
}

void PhysicsSystem::Refresh(ColliderLink& link) {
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
    const SceneObject& object = link.Owner.Object();
    if (link.Body && object.IsUnder(link.Body->Owner.Object())) return;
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
    const bool mustBeConvex = collider.IsTrigger() || (body && !body->Owner.IsKinematic());
    const Vector3 scale = ObjectAccess::WorldScaleOf(collider.Object());
    if (isPart != link.IsPart || mustBeConvex != link.IsConvexOnly || Distance(scale, link.Scale) > 1e-5f)
        link.IsShapeDirty = true;
    if (!std::exchange(link.IsShapeDirty, false)) return false;
    TakeOut(link);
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
    for (const SceneObject* step = &object; step != &body.Owner.Object(); step = step->Parent()) {
        at.Rotation = step->LocalRotation() * at.Rotation;
        position = Scale(step->LocalRotation() * position + step->LocalPosition(), step->Parent()->LocalScale());
    }
    if (const SceneObject* above = body.Owner.Object().Parent())
        position = Scale(position, ObjectAccess::WorldScaleOf(*above));
    at.Position = position;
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
    const bool isInWorld = link.Object != nullptr;
    if (!isInWorld) {
        link.Object = std::make_unique<btCollisionObject>();
        btCollisionObject& made = *link.Object;
        made.setCollisionShape(&link.Shape->Bullet());
        made.setUserPointer(&link.Self);
        made.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT |
                               (collider.IsTrigger() ? btCollisionObject::CF_NO_CONTACT_RESPONSE
                                                     : btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK));
        made.forceActivationState(ISLAND_SLEEPING);
    } else if (!collider.IsTrigger()) {
        WakeAround(*link.Object);
    }
    link.Object->setWorldTransform(ToBullet(at));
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
    std::ranges::sort(link.Parts, {}, &ColliderLink::Order);

    link.Center = {};
    btVector3 inertia(0.4f, 0.4f, 0.4f);
    const float mass = std::max(link.Owner.Mass(), 1e-4f);
    if (!link.IsKinematic && !link.Parts.empty()) {
        btCompoundShape whole;
        std::vector<btScalar> masses;
        float volume = 0.0f;
        for (const ColliderLink* part : link.Parts)
            volume += part->Shape->Volume();
        for (const ColliderLink* part : link.Parts) {
            whole.addChildShape(ToBullet(part->At), &part->Shape->Bullet());
            masses.push_back(volume > 0.0f ? mass * part->Shape->Volume() / volume : mass / float(link.Parts.size()));
        }
        btTransform center;
        whole.calculatePrincipalAxisTransform(masses.data(), center, inertia);
        link.Center = FromBullet(center);
    }
    if (link.OwnCenter) link.Center.Position = Scale(*link.OwnCenter, ObjectAccess::WorldScaleOf(link.Owner.Object()));

    link.Compound = std::make_unique<btCompoundShape>(true, int(link.Parts.size()));
    const Pose toCenter = link.Center.Inverse();
    for (const ColliderLink* part : link.Parts)
        link.Compound->addChildShape(ToBullet(toCenter * part->At), &part->Shape->Bullet());
    body.setCollisionShape(link.Compound.get());
    body.setMassProps(link.IsKinematic ? 0.0f : mass, link.IsKinematic ? btVector3(0, 0, 0) : inertia);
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
    link.Body->setInterpolationWorldTransform(at);
    link.Body->updateInertiaTensor();
    if (!link.IsInWorld) return;
    link.Body->activate(true);
    _world->updateSingleAabb(link.Body.get());
}

// --- a step

void PhysicsSystem::PhysicsStep(float seconds) {
    Sync();
    ++_step;
    ApplyMoves(seconds);
    _world->Step(seconds);
    TakeResults();
    Tell();
}

void PhysicsSystem::ApplyMoves(float seconds) {
    for (BodyLink* link : _bodies) {
        btRigidBody& body = *link->Body;
        if (link->NextPosition || link->NextRotation) {
            if (link->NextPosition) link->At.Position = *link->NextPosition;
            if (link->NextRotation) link->At.Rotation = *link->NextRotation;
            link->NextPosition.reset();
            link->NextRotation.reset();
            link->HasMoved = true;
            // Bullet takes a kinematic body's speed from where it was.
            const btTransform before = body.getInterpolationWorldTransform();
            Place(*link);
            if (link->IsKinematic) body.setInterpolationWorldTransform(before);
        }
        if (link->IsKinematic) {
            // One that stands still lets others rest on it.
            if (!link->HasMoved) {
                body.setLinearVelocity({0, 0, 0});
                body.setAngularVelocity({0, 0, 0});
                body.forceActivationState(ISLAND_SLEEPING);
            }
        } else if (body.isActive()) {
            body.setLinearVelocity(body.getLinearVelocity() * std::max(1.0f - link->Owner.Drag() * seconds, 0.0f));
            body.setAngularVelocity(body.getAngularVelocity() *
                                    std::max(1.0f - link->Owner.AngularDrag() * seconds, 0.0f));
        }
    }
}

void PhysicsSystem::TakeResults() {
    for (BodyLink* link : _bodies) {
        const btRigidBody& body = *link->Body;
        if (link->IsKinematic) {
            if (!std::exchange(link->HasMoved, false)) continue;
        } else {
            if (!body.isActive()) continue;
            link->At = FromBullet(body.getWorldTransform()) * link->Center.Inverse();
        }
        SceneObject& object = link->Owner.Object();
        object.SetPosition(link->At.Position);
        object.SetRotation(link->At.Rotation);
        link->PlaceVersion = object.PlaceVersion();
    }
}

void PhysicsSystem::StudyContacts(float seconds) {
    const float recovery = _world->getSolverInfo().m_erp2 / seconds;
    std::vector<Touch> touches;
    std::vector<Event> begun;
    for (int i = 0; i < _dispatcher->getNumManifolds(); ++i) {
        btPersistentManifold& manifold = *_dispatcher->getManifoldByIndexInternal(i);
        if (manifold.getNumContacts() == 0) continue;
        const btCollisionObject& a = *manifold.getBody0();
        const btCollisionObject& b = *manifold.getBody1();
        const bool isTrigger = IsTrigger(a) || IsTrigger(b);
        if (!isTrigger && !_dispatcher->needsResponse(&a, &b)) continue;

        const btManifoldPoint& named = manifold.getContactPoint(0);
        ColliderLink* ofA = ColliderOf(a, named.m_partId0, named.m_index0);
        ColliderLink* ofB = ColliderOf(b, named.m_partId1, named.m_index1);
        if (!ofA || !ofB) continue;

        const float deepestParted = std::min(DepenetrationOf(a), DepenetrationOf(b)) / recovery;
        const float nearest = SetUpContacts(manifold, ofA->Owner, ofB->Owner, deepestParted);
        // Being parted isn't a speed, so they would seem to rest.
        if (!isTrigger && nearest < -0.03f) {
            a.activate();
            b.activate();
        }

        const bool isSwapped = ofA->Order > ofB->Order;
        const Touch touch{isSwapped ? ofB : ofA, isSwapped ? ofA : ofB, isTrigger};
        const bool isKnown = IsKnown(touch);
        // Once begun, a touch lasts as long as the two are next to each other.
        if (!isKnown && nearest > (isTrigger ? 0.0f : 0.01f)) continue;
        touches.push_back(touch);
        // Meshes and compounds may touch in several places at once.
        if (isKnown || std::ranges::find(begun, touch.Key(), &Event::Key) != begun.end()) continue;
        begun.push_back(isTrigger ? Event::Of(touch, Event::Kind::TriggerEnter)
                                  : CollisionOf(touch, manifold, isSwapped));
    }
    TakeTouches(std::move(touches));
    std::ranges::sort(begun, {}, &Event::Key);
    std::ranges::move(begun, std::back_inserter(_events));
}

std::pair<std::uint64_t, std::uint64_t> PhysicsSystem::Event::Key() const {
    return {First->_link->Order, Second->_link->Order};
}

float PhysicsSystem::DepenetrationOf(const btCollisionObject& object) const {
    const BodyLink* body = OwnerOf(object).OfBody;
    return !body || body->IsKinematic ? std::numeric_limits<float>::infinity() : DepenetrationSpeed;
}

bool PhysicsSystem::IsKnown(const Touch& touch) const {
    const auto known = std::ranges::lower_bound(_touches, touch.Key(), {}, &Touch::Key);
    return known != _touches.end() && known->Key() == touch.Key() && known->IsTrigger == touch.IsTrigger;
}

PhysicsSystem::Event PhysicsSystem::CollisionOf(const Touch& touch, const btPersistentManifold& manifold,
                                                bool isSwapped) {
    const btManifoldPoint& contact = manifold.getContactPoint(0);
    const btVector3 at = contact.getPositionWorldOnB();
    const auto velocityOf = [&at](const btCollisionObject& object) {
        const btRigidBody* body = btRigidBody::upcast(&object);
        return body ? FromBullet(body->getVelocityInLocalPoint(at - body->getWorldTransform().getOrigin())) : Vector3{};
    };
    // Bullet's normal points from B to A.
    const float side = isSwapped ? -1.0f : 1.0f;
    Event event = Event::Of(touch, Event::Kind::Collision);
    event.Point = FromBullet(at);
    event.Normal = FromBullet(contact.m_normalWorldOnB) * side;
    event.Velocity = (velocityOf(*manifold.getBody1()) - velocityOf(*manifold.getBody0())) * side;
    return event;
}

// Whoever touched a trigger and doesn't any more has left it.
void PhysicsSystem::TakeTouches(std::vector<Touch> touches) {
    std::ranges::sort(touches, {}, &Touch::Key);
    const auto same = std::ranges::unique(touches, {}, &Touch::Key);
    touches.erase(same.begin(), same.end());
    for (const Touch& before : _touches)
        if (before.IsTrigger && !std::ranges::binary_search(touches, before.Key(), {}, &Touch::Key))
            _events.push_back(Event::Of(before, Event::Kind::TriggerExit));
    _touches = std::move(touches);
}

void PhysicsSystem::Tell() {
    const auto hearers = [](Collider& collider) {
        std::vector<Ref<Behaviour>> found;
        const auto add = [&found](SceneObject& object) {
            for (Behaviour* behaviour : object.Behaviours())
                found.emplace_back(behaviour);
        };
        if (!collider.IsAlive()) return found;
        add(collider.Object());
        if (const Rigidbody* body = collider.Body(); body && &body->Object() != &collider.Object()) add(body->Object());
        return found;
    };
    for (const Event& event : std::exchange(_events, {})) {
        for (const bool isSecond : {false, true}) {
            Collider& own = isSecond ? *event.Second : *event.First;
            Collider& other = isSecond ? *event.First : *event.Second;
            const float side = isSecond ? -1.0f : 1.0f;
            for (const Ref<Behaviour>& behaviour : hearers(own)) {
                // An earlier one may have ended it, or the other side: then there is nothing left to enter.
                if (!behaviour || !BehaviourAccess::IsAwake(*behaviour)) continue;
                if (event.Kind == Event::Kind::TriggerExit) {
                    BehaviourAccess::TriggerExit(*behaviour, other);
                } else if (other.IsAlive()) {
                    if (event.Kind == Event::Kind::TriggerEnter)
                        BehaviourAccess::TriggerEnter(*behaviour, other);
                    else
                        BehaviourAccess::CollisionEnter(
                            *behaviour, {own, other, event.Point, event.Normal * side, event.Velocity * side});
                }
            }
        }
    }
}

// --- questions

std::optional<RayHit> PhysicsSystem::Raycast(Vector3 origin, Vector3 direction, float maxDistance, LayerMask layers,
                                             Triggers triggers) {
    Sync();
    direction = direction.Normalized();
    if (direction == Vector3{} || !(maxDistance > 0.0f)) return {};
    // An endless ray ends behind everything there is.
    btVector3 low, high;
    _broadphase.getBroadphaseAabb(low, high);
    const Vector3 middle = FromBullet((low + high) * 0.5f);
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
            const Ray local{back * (From.Origin - at.Position), back * From.Direction};
            const std::optional<ShapeHit> hit = link.Shape->Raycast(local, Nearest);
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
    shape.getAabb(ToBullet(at), low, high);
    _broadphase.aabbTest(low, high, candidates);

    struct Touching final : btCollisionWorld::ContactResultCallback {
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                                 const btCollisionObjectWrapper*, int, int) override {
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
    std::ranges::sort(found, {}, &ColliderLink::Order);
    std::vector<Collider*> colliders;
    for (ColliderLink* link : found)
        colliders.push_back(&link->Owner);
    return colliders;
}

}
