#pragma once

#include <btBulletDynamicsCommon.h>

#include <array>
#include <unordered_map>

#include "engine/physics/capsule_on_mesh.h"
#include "engine/physics/collider_shape.h"
#include "engine/physics/physics.h"
#include "engine/scene/world.h"

// Inside of the physics folder only.
namespace Engine {

// What a Bullet object stands for: a body with its solid colliders, or one collider.
struct PhysicsOwner {
    ColliderLink* OfCollider = nullptr;
    BodyLink* OfBody = nullptr;
};

inline const PhysicsOwner& OwnerOf(const btCollisionObject& object) {
    return *static_cast<const PhysicsOwner*>(object.getUserPointer());
}
inline bool IsTrigger(const btCollisionObject& object) {
    return !object.hasContactResponse();
}

struct ColliderLink {
    explicit ColliderLink(Collider& collider) : Owner(collider) {}

    Collider& Owner;
    std::uint64_t Order = 0;  // in which colliders are told apart and told about each other
    bool IsRunning = false;
    bool IsListed = false;
    bool IsShapeDirty = true;

    BodyLink* Body = nullptr;
    bool IsPart = false;  // of the body's solid shape; else it has an object of its own
    std::shared_ptr<ColliderShape> Shape;
    Vector3 Scale;
    bool IsConvexOnly = false;
    Pose At;  // within the body, for a part; else in the world

    std::unique_ptr<btCollisionObject> Object;
    PhysicsOwner Self{this, nullptr};
    bool HasMoved = false;        // scenery that did counts like a body from then on
    std::uint64_t ChangedAt = 0;  // the step that sees its last change
};

struct BodyLink {
    explicit BodyLink(Rigidbody& body);

    Rigidbody& Owner;
    std::uint64_t Order = 0;
    bool IsRunning = false;
    bool IsListed = false;
    bool IsMassDirty = true;
    bool IsInWorld = false;
    bool IsKinematic = false;  // as it was built

    std::vector<ColliderLink*> Colliders;  // triggers too
    std::vector<ColliderLink*> Parts;      // in the order of the compound's children
    std::unique_ptr<btCompoundShape> Compound;
    std::unique_ptr<btRigidBody> Body;
    PhysicsOwner Self{nullptr, this};

    Pose At;      // of the object
    Pose Center;  // the centre of mass with its main axes, seen from the object
    std::uint32_t PlaceVersion = 0;
    bool HasMoved = true;  // a kinematic one, since the last step
    std::optional<Vector3> NextPosition;
    std::optional<Quaternion> NextRotation;
    std::optional<Vector3> OwnCenter;

    Pose CenterInWorld() const { return At * Center; }
};

class PhysicsSystem final : public WorldSystem {
public:
    explicit PhysicsSystem(World& world);
    ~PhysicsSystem() override;
    static PhysicsSystem& Current();

    void PhysicsStep(float seconds) override;

    void Add(ColliderLink& link);
    void Remove(ColliderLink& link);
    void MarkDirty(ColliderLink& link);
    void Add(BodyLink& link);
    void Remove(BodyLink& link);
    void MarkDirty(BodyLink& link);
    // Brings everything in line with what the game has changed since.
    void Sync();

    std::optional<RayHit> Raycast(Vector3 origin, Vector3 direction, float maxDistance, LayerMask layers,
                                  Triggers triggers);
    std::vector<Collider*> Overlap(btCollisionShape& shape, const Pose& at, LayerMask layers, Triggers triggers);

    bool DoLayersMeet(Layer a, Layer b) const { return (_meets[std::size_t(a)] >> unsigned(b) & 1u) != 0; }
    void SetLayersMeet(Layer a, Layer b, bool meet);
    void SetGravity(Vector3 gravity);

    Vector3 Gravity{0.0f, -9.81f, 0.0f};
    float DepenetrationSpeed = 10.0f;

private:
    class Dispatcher;
    class DynamicsWorld;
    struct StillFilter;

    // Two colliders that touch, the one with the lower order first.
    struct Touch {
        ColliderLink* First;
        ColliderLink* Second;
        bool IsTrigger;

        std::pair<std::uint64_t, std::uint64_t> Key() const { return {First->Order, Second->Order}; }
    };
    struct Event {
        enum class Kind { TriggerEnter, TriggerExit, Collision } Kind;
        Ref<Collider> First;
        Ref<Collider> Second;
        Vector3 Point;
        Vector3 Normal;
        Vector3 Velocity;

        static Event Of(const Touch& touch, enum Kind kind) {
            return {kind, touch.First->Owner, touch.Second->Owner, {}, {}, {}};
        }
        std::pair<std::uint64_t, std::uint64_t> Key() const;  // of its touch
    };

    void Refresh(ColliderLink& link);
    void FindBody(ColliderLink& link);
    bool RefreshShape(ColliderLink& link);
    void PlaceInBody(ColliderLink& link, bool isNew);
    void PlaceInWorld(ColliderLink& link);
    void Refresh(BodyLink& link);
    void Rebuild(BodyLink& link);
    void Place(BodyLink& link);
    void SetBody(ColliderLink& link, BodyLink* body);
    void TakeOut(ColliderLink& link);
    void TakeOut(BodyLink& link);
    void WakeAround(const btCollisionObject& object);
    void ApplyMoves(float seconds);
    void TakeResults();
    // Between finding the contacts and solving them.
    void StudyContacts(float seconds);
    float DepenetrationOf(const btCollisionObject& object) const;
    bool IsKnown(const Touch& touch) const;
    static Event CollisionOf(const Touch& touch, const btPersistentManifold& manifold, bool isSwapped);
    void TakeTouches(std::vector<Touch> touches);
    void Tell();
    bool IsIdle(const btCollisionObject& object) const;

    std::array<std::uint32_t, 32> _meets;
    btDefaultCollisionConfiguration _configuration;
    CapsuleOnMesh::CreateFunc _capsuleOnMesh;
    std::unique_ptr<Dispatcher> _dispatcher;
    std::unique_ptr<StillFilter> _filter;
    btDbvtBroadphase _broadphase;
    btSequentialImpulseConstraintSolver _solver;
    std::unique_ptr<DynamicsWorld> _world;

    std::unordered_map<SceneObject*, std::vector<ColliderLink*>> _collidersOf;
    std::unordered_map<SceneObject*, BodyLink*> _bodyOf;
    std::vector<BodyLink*> _bodies;  // by order
    std::vector<SceneObject*> _moved;
    std::vector<ColliderLink*> _dirtyColliders;
    std::vector<BodyLink*> _dirtyBodies;
    std::vector<Touch> _touches;  // by key
    std::vector<Event> _events;
    std::uint64_t _step = 0;
    bool _isSyncing = false;
};

class PhysicsSystem::DynamicsWorld final : public btDiscreteDynamicsWorld {
public:
    explicit DynamicsWorld(PhysicsSystem& system);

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

}
