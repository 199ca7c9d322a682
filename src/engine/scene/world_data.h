#pragma once

#include "engine/scene/access.h"
#include "engine/scene/behaviour_loop.h"
#include "engine/scene/routine_list.h"
#include "engine/scene/timer_list.h"

// What the parts of this folder share. Everybody else sees scene/world.h.
namespace Engine {

class TemplateStore;

// Ticks that reach a subscriber from the frame after its subscription on.
class TickStream final : public Stream<Unit> {
public:
    void BeginFrame() { _joinedBefore = _subscribers.NextJoin(); }
    void Tick() {
        const Unit tick;
        _subscribers.Deliver(&tick, _joinedBefore);
    }

protected:
    Subscription SubscribeAny(Detail::Subscribers::Hear hear, std::source_location where) override {
        return _subscribers.Add(std::move(hear), where);
    }

private:
    std::uint64_t _joinedBefore = 0;
    Detail::Subscribers _subscribers;
};

struct WorldClock {
    std::int64_t Frame = 0;
    double Game = 0.0;
    double Real = 0.0;
    double Seen = 0.0;
    double Physics = 0.0;  // game time up to which physics has run
    float Delta = 0.0f;
    float UnscaledDelta = 0.0f;
    float Scale = 1.0f;
    bool IsHeld = false;
    float PhysicsStep = 0.02f;
    int TargetFrameRate = 60;
    bool IsInPhysics = false;
};

struct SceneList {
    std::unique_ptr<Scene> Kept = ObjectAccess::MakeScene("Kept");
    // Unloaded ones too: somebody may still compare with them.
    std::vector<std::unique_ptr<Scene>> All;
    std::vector<Scene*> Loaded;
    Scene* Active = nullptr;
};

struct WorldPart {
    std::type_index Type;
    std::unique_ptr<WorldSystem> System;
};

namespace Detail {

struct WorldData {
    explicit WorldData(WorldSettings settings);
    ~WorldData();

    WorldSettings Settings;
    WorldClock Clock;
    SceneList Scenes;
    std::unique_ptr<TemplateStore> Templates;

    BehaviourLoop Loop;
    RoutineList Routines;
    TimerList GameTimers;
    TimerList RealTimers;
    TickStream EveryFrame;
    TickStream EveryPhysicsStep;
    Completion<> NextFrame;  // whoever waits for the next frame's ticks
    Completion<> NextLoads;  // whoever waits for the next frame's loads

    std::vector<SceneObject*> MarkedObjects;
    std::vector<Behaviour*> MarkedBehaviours;
    std::unordered_map<std::string, std::vector<SceneObject*>> Tagged;

    Subject<bool> Paused;
    bool HasFocus = true;
    bool IsQuitting = false;

    std::vector<WorldPart> Systems;

    void DestroyMarked();
    void FreeUnusedMemory();
    void VisitRoots(const std::function<void(SceneObject&)>& visit) const;
};

WorldData& CurrentWorld();  // raises an invalid operation when there is none

}

}
