#pragma once

#include "engine/scene/world.h"

// The engine's own way into objects, behaviours and the world, for its systems. The game has no business here.
namespace Engine {

struct BehaviourAccess {
    // What a collider's object hears; a failure is reported and the caller goes on.
    static void TriggerEnter(Behaviour& behaviour, Collider& other);
    static void TriggerExit(Behaviour& behaviour, Collider& other);
    static void CollisionEnter(Behaviour& behaviour, const Contact& contact);
    static void Pause(Behaviour& behaviour, bool isPaused);
    static void Focus(Behaviour& behaviour, bool hasFocus);
    static void Quit(Behaviour& behaviour);
    // Whether it is enabled on an active object and has been told so.
    static bool IsRunning(const Behaviour& behaviour) { return behaviour._isRunning; }
    static std::vector<RoutineHandle>& Routines(Behaviour& behaviour) { return behaviour._routines; }
    static bool IsAwake(const Behaviour& behaviour) { return behaviour._isAwake; }
    // Rises with each behaviour that is made.
    static std::uint64_t Order(const Behaviour& behaviour) { return behaviour._order; }
    // "SettingsOverlay"
    static const std::string& ShortName(const Behaviour& behaviour);

    static void Join(Behaviour& behaviour, SceneObject& object);
    static void Wake(Behaviour& behaviour);
    static void Start(Behaviour& behaviour);
    static void Step(Behaviour& behaviour, int step);
    // Enables or disables it when its state no longer fits its object's and its own flags.
    static void Settle(Behaviour& behaviour);
    static void TellDestroyed(Behaviour& behaviour);
    static void EndLives(std::span<Behaviour* const> behaviours);
};

struct ObjectAccess {
    // Stands nowhere yet and sleeps.
    static SceneObject& Make(std::string name, MemoryUnit& unit);
    static void Delete(SceneObject* object) { delete object; }
    // Adds it below the parent or at the top of the scene, as the last one. It doesn't wake. What is put under a
    // destroyed parent goes at the end of the frame.
    static void Enter(SceneObject& object, SceneObject* parent, Scene* scene = nullptr);
    static void Leave(SceneObject& object);
    // Brings activity in line with the flags and the ancestors, below these objects too; wakes, enables and disables.
    static void SettleActivity(std::span<SceneObject* const> objects);
    static void SettleActivity(SceneObject& object) { SettleActivity(std::array{&object}); }
    static std::vector<SceneObject*> WithAllBelow(SceneObject& object);
    static void Remove(SceneObject& object, Behaviour& behaviour);
    static void EndLife(SceneObject& object);
    static void ForgetTag(SceneObject& object);

    static std::vector<SceneObject*>& RootsOf(Scene& scene) { return scene._roots; }
    static std::unique_ptr<Scene> MakeScene(std::string name);
    static void SetLoaded(Scene& scene, bool isLoaded) { scene._isLoaded = isLoaded; }

    // Adds a behaviour that doesn't wake yet.
    static void Equip(SceneObject& object, std::unique_ptr<Behaviour> behaviour);

    // Other children, another order, or others of them switched on; null for those at the top.
    static void TreeChanged(SceneObject* parent);
    static void ChildrenChanged(SceneObject* parent);
    static void PlaceChanged(SceneObject& object);
    // For physics, which keeps a copy of places: lists the object when its place may have changed, and not again until
    // somebody has read it. Watched twice, it needs to be left twice.
    static void WatchPlace(SceneObject& object);
    static void LeavePlace(SceneObject& object);
    static void TakeMoved(std::vector<SceneObject*>& objects);
    static void SizeChanged(SceneObject& object);
    static void ForgetLayout(SceneObject& object);
    // All that are due, for the frame.
    static void ArrangeAll();
    // Drops the destroyed ones, before their memory goes.
    static void PruneLayouts();

    static Vector3 WorldScaleOf(const SceneObject& object);

private:
    static void CollectChanged(SceneObject& object, bool isActive, std::vector<Behaviour*>& touched);
    static void MarkDue(SceneObject& object);
    static void SetDue(SceneObject& object, bool isFitDue, bool isArrangeDue);
    static void SettleLayout(SceneObject& object, bool andArrange);
    static void SettleLayoutAbove(const SceneObject& object);
    static void CallLayouts(SceneObject& object, bool isArranging);
    static Vector2 SizeOf(const SceneObject& object);
    // From the parent's pivot to the point that the anchored position counts from.
    static Vector2 AnchorPointOf(const SceneObject& object);
    static void UpdatePlace(const SceneObject& object);
    friend SceneObject;
};

struct MemoryAccess {
    static MemoryUnit& Make();
    static void Own(MemoryUnit& unit, SceneObject& object);
    static void Own(MemoryUnit& unit, Behaviour& behaviour);
    // Keeps a template that fields inside the unit point to.
    static void Own(MemoryUnit& unit, std::shared_ptr<const void> source);
    static int Count();  // of all that are kept, for whoever looks for what never goes
    static bool HasUnused();
    static void FreeUnused();
    // Whoever still holds something: for the end of the world.
    static void FreeAll();

private:
    static void Free(MemoryUnit& unit);
    static void DeleteWhenForgotten(MemoryUnit* unit);
    friend MemoryUnit;
};

}
