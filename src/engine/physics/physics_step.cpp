/*
 * Runs one physics step from the game's edits to its callbacks. Edits are synced and requested
 * moves applied, then Bullet steps, the new poses go back to the scene objects, and the gathered
 * events are told to behaviours. The study of contacts runs inside the Bullet step, called from
 * the world's solveConstraints, when the contacts are found but not yet solved. It compares the
 * pairs that touch now with _touches, the sorted list from the step before, and puts what has
 * begun or ended into _events. Those wait until Bullet is done, so a behaviour may change the
 * world when it hears of them.
 */
#include "engine/physics/physics_system.h"
#include "engine/scene/access.h"

// A step of time, and who hears what has touched in it.
namespace Engine {

namespace {

// Points name the child of a compound, or a triangle when the child is a mesh.
ColliderLink* ColliderOf(const btCollisionObject& object, int part, int index) {
    const PhysicsOwner& owner = OwnerOf(object);
    if (owner.OfCollider) return owner.OfCollider;
    const std::vector<ColliderLink*>& parts = owner.OfBody->Parts;
    // A child of a compound comes with part -1 and its own index, so part -1 and index 2 mean
    // Parts[2]. Part 0 and index 57 mean triangle 57 of a mesh, and then the concave part is
    // looked for below.
    if (part < 0 && index >= 0 && index < int(parts.size())) return parts[std::size_t(index)];
    for (ColliderLink* each : parts)
        if (each->Shape->Bullet().isConcave()) return each;
    // Null for a body without parts; StudyContacts skips such a pair.
    return parts.empty() ? nullptr : parts.front();
}

// Gives all points of two colliders what their surfaces are like, and says how near the nearest is.
float SetUpContacts(btPersistentManifold& manifold, const Collider& a, const Collider& b, float deepestParted) {
    float nearest = std::numeric_limits<float>::infinity();
    // The geometric mean: 0.4 and 0.9 give the root of 0.36, which is 0.6. The lower bound keeps a
    // negative product from becoming NaN.
    const float friction = std::sqrt(std::max(a.Friction() * b.Friction(), 0.0f));
    const float bounce = std::max(a.Bounce(), b.Bounce());
    for (int point = 0; point < manifold.getNumContacts(); ++point) {
        btManifoldPoint& contact = manifold.getContactPoint(point);
        // Distances are negative in an overlap, so the nearest is also the deepest. It is read
        // before the cap below changes the distance.
        nearest = std::min(nearest, contact.getDistance());
        contact.m_combinedFriction = friction;
        contact.m_combinedRestitution = bounce;
        // The solver parts two bodies faster the deeper they overlap, so a cap on the depth is a
        // cap on that speed.
        contact.m_distance1 = std::max(contact.m_distance1, -deepestParted);
    }
    return nearest;
}

}

void PhysicsSystem::PhysicsStep(float seconds) {
    Sync();
    // IsIdle compares ChangedAt with this number while Bullet looks for contacts, so it has to
    // rise before the world steps.
    ++_step;
    ApplyMoves(seconds);
    _world->Step(seconds);
    // Comes before Tell, so that behaviours find the objects where this step has put them.
    TakeResults();
    Tell();
}

void PhysicsSystem::ApplyMoves(float seconds) {
    for (BodyLink* link : _bodies) {
        btRigidBody& body = *link->Body;
        if (link->NextPosition || link->NextRotation) {
            // Either may be set without the other; the one that isn't keeps its value in At.
            if (link->NextPosition) link->At.Position = *link->NextPosition;
            if (link->NextRotation) link->At.Rotation = *link->NextRotation;
            link->NextPosition.reset();
            link->NextRotation.reset();
            link->HasMoved = true;
            // Bullet takes a kinematic body's speed from where it was.
            const btTransform before = body.getInterpolationWorldTransform();
            Place(*link);
            // Step divides the way from this transform to the new one by the time: 0.1 units in
            // 0.02 seconds push others at 5 units a second.
            if (link->IsKinematic) body.setInterpolationWorldTransform(before);
        }
        if (link->IsKinematic) {
            // One that stands still lets others rest on it.
            if (!link->HasMoved) {
                // Bullet works out no kinematic speed for a sleeping body, so the one from its
                // last move would stay and carry along whatever lies on it.
                body.setLinearVelocity({0, 0, 0});
                body.setAngularVelocity({0, 0, 0});
                body.forceActivationState(ISLAND_SLEEPING);
            }
        } else if (body.isActive()) {
            // A drag of 0.5 over 0.02 seconds leaves 0.99 of the velocity. When drag times seconds
            // exceeds 1 the body stops, where a negative factor would turn it round.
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
            // At already holds the pose of a kinematic body, so nothing is read from Bullet.
            // Clearing the flag here makes one move count for one step.
            if (!std::exchange(link->HasMoved, false)) continue;
        } else {
            if (!body.isActive()) continue;
            // Bullet places the centre of mass, which is At * Center, so the centre has to be
            // taken off again. With the centre 0.5 above the object's origin and no rotation, a
            // Bullet height of 2.0 puts the object at 1.5.
            link->At = FromBullet(body.getWorldTransform()) * link->Center.Inverse();
        }
        SceneObject& object = link->Owner.Object();
        object.SetPosition(link->At.Position);
        object.SetRotation(link->At.Rotation);
        // Read after both setters, so it is the version of the pose that physics itself wrote.
        link->PlaceVersion = object.PlaceVersion();
    }
}

void PhysicsSystem::StudyContacts(float seconds) {
    btDispatcher& dispatcher = *_world->getDispatcher();
    // The share of an overlap that is undone, per second. An m_erp2 of 0.2 and a step of 0.02
    // seconds give 10, so a limit of 10 units a second lets a depth of 1 unit count.
    const float recovery = _world->getSolverInfo().m_erp2 / seconds;
    std::vector<Touch> touches;
    std::vector<Event> begun;
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        if (manifold.getNumContacts() == 0) continue;
        const btCollisionObject& a = *manifold.getBody0();
        const btCollisionObject& b = *manifold.getBody1();
        const bool isTrigger = IsTrigger(a) || IsTrigger(b);
        // Triggers get no response but must still be reported, so they pass here.
        if (!isTrigger && !dispatcher.needsResponse(&a, &b)) continue;

        const btManifoldPoint& named = manifold.getContactPoint(0);
        ColliderLink* ofA = ColliderOf(a, named.m_partId0, named.m_index0);
        ColliderLink* ofB = ColliderOf(b, named.m_partId1, named.m_index1);
        if (!ofA || !ofB) continue;

        // The stricter limit of the two holds. If both are infinite, the cap in SetUpContacts
        // changes nothing.
        const float deepestParted = std::min(DepenetrationOf(a), DepenetrationOf(b)) / recovery;
        const float nearest = SetUpContacts(manifold, ofA->Owner, ofB->Owner, deepestParted);
        // Being parted isn't a speed, so they would seem to rest.
        if (!isTrigger && nearest < -0.03f) {
            // This starts the time until sleep anew. Without force, activate leaves static and
            // kinematic objects as they are.
            a.activate();
            b.activate();
        }

        // Bullet may name the two either way round. Sorted by Order, a pair has the same key in
        // each step.
        const bool isSwapped = ofA->Order > ofB->Order;
        const Touch touch{isSwapped ? ofB : ofA, isSwapped ? ofA : ofB, isTrigger};
        // A new solid pair must come within 0.01 and a new trigger pair within 0, but a known pair
        // at 0.02 goes on, so a tiny hop doesn't begin it again.
        const bool isKnown = IsKnown(touch);
        // Once begun, a touch lasts as long as the two are next to each other.
        if (!isKnown && nearest > (isTrigger ? 0.0f : 0.01f)) continue;
        touches.push_back(touch);
        // Meshes and compounds may touch in several places at once.
        if (isKnown || std::ranges::find(begun, touch.Key(), &Event::Key) != begun.end()) continue;
        begun.push_back(isTrigger ? Event::Of(touch, Event::Kind::TriggerEnter)
                                  : CollisionOf(touch, manifold, isSwapped));
    }
    // Has to follow the loop, since IsKnown needs the old list. The exits it finds go into _events
    // ahead of what has begun.
    TakeTouches(std::move(touches));
    // The order of telling then follows the colliders and not Bullet's order of manifolds.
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
    // _touches is sorted and has each key once, so this is the only candidate. A pair that has
    // changed between trigger and solid counts as new.
    const auto known = std::ranges::lower_bound(_touches, touch.Key(), {}, &Touch::Key);
    return known != _touches.end() && known->Key() == touch.Key() && known->IsTrigger == touch.IsTrigger;
}

PhysicsSystem::Event PhysicsSystem::CollisionOf(const Touch& touch, const btPersistentManifold& manifold,
                                                bool isSwapped) {
    const btManifoldPoint& contact = manifold.getContactPoint(0);
    const btVector3 at = contact.getPositionWorldOnB();
    const auto velocityOf = [&at](const btCollisionObject& object) {
        // At the point itself, so the spin counts too. The solver hasn't run yet, so this is the
        // speed before the impact; an object that is no rigid body has none.
        const btRigidBody* body = btRigidBody::upcast(&object);
        return body ? FromBullet(body->getVelocityInLocalPoint(at - body->getWorldTransform().getOrigin())) : Vector3{};
    };
    // Bullet's normal points from B to A.
    const float side = isSwapped ? -1.0f : 1.0f;
    Event event = Event::Of(touch, Event::Kind::Collision);
    event.Point = FromBullet(at);
    event.Normal = FromBullet(contact.m_normalWorldOnB) * side;
    // How the second moves as seen from the first. If the first stands still and the second comes
    // at 3 units a second, this is 3 along Normal, whichever of them Bullet calls A.
    event.Velocity = (velocityOf(*manifold.getBody1()) - velocityOf(*manifold.getBody0())) * side;
    return event;
}

// Whoever touched a trigger and doesn't any more has left it.
void PhysicsSystem::TakeTouches(std::vector<Touch> touches) {
    // Finding duplicates, the search below and IsKnown in the next step all rely on this order.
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
        // A list of references of its own, since a behaviour that is called may add or end others.
        std::vector<Ref<Behaviour>> found;
        const auto add = [&found](SceneObject& object) {
            for (Behaviour* behaviour : object.Behaviours())
                found.emplace_back(behaviour);
        };
        if (!collider.IsAlive()) return found;
        add(collider.Object());
        // The body's object hears of its colliders below it as well, but not twice when the
        // collider is on that same object.
        if (const Rigidbody* body = collider.Body(); body && &body->Object() != &collider.Object()) add(body->Object());
        return found;
    };
    // The list is emptied first: a behaviour that switches off a collider makes Remove add exits,
    // and those wait for the next step.
    for (const Event& event : std::exchange(_events, {})) {
        for (const bool isSecond : {false, true}) {
            Collider& own = isSecond ? *event.Second : *event.First;
            Collider& other = isSecond ? *event.First : *event.Second;
            const float side = isSecond ? -1.0f : 1.0f;
            for (const Ref<Behaviour>& behaviour : hearers(own)) {
                // An earlier one may have ended it, or the other side: then there is nothing left to enter.
                if (!behaviour || !BehaviourAccess::IsAwake(*behaviour)) continue;
                // A leaving is told even when the other side has ended; the other kinds need it
                // alive.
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

}
