/*
 * Holds the one world that may exist at a time, builds its systems, drives its frames and takes it
 * apart. Other code reaches the shared WorldData through CurrentWorld, which relies on the pointer
 * set by the constructor. Systems register with AddSystem beforehand and are made in their order.
 * Frame then moves the clock and runs physics, behaviours, timers, routines and drawing in a fixed
 * sequence, in which destroyed objects go before drawing and their memory at the very end.
 */
#include "engine/scene/world.h"

#include "engine/core/type_name.h"
#include "engine/core/worker.h"
#include "engine/scene/template_store.h"
#include "engine/scene/world_data.h"

namespace Engine {

namespace {

World* current = nullptr;

struct SystemKind {
    const std::type_info* Type;
    int Order;
    std::function<std::unique_ptr<WorldSystem>(World&)> Make;
};
// A static inside a function is built on first use, so AddSystem also works while other files'
// statics are being set up.
std::vector<SystemKind>& SystemKinds() {
    static std::vector<SystemKind> kinds;
    return kinds;
}

}

struct WorldAccess {
    static Detail::WorldData& DataOf(World& world) { return *world._data; }
};

namespace Detail {

// The folder comes from the member, as the parameter has been moved from by then. Settings must
// therefore be declared before Templates.
WorldData::WorldData(WorldSettings settings)
    : Settings(std::move(settings)), Templates(std::make_unique<TemplateStore>(Settings.Assets / "templates")) {
    ObjectAccess::SetLoaded(*Scenes.Kept, true);
}

WorldData::~WorldData() = default;

WorldData& CurrentWorld() {
    return WorldAccess::DataOf(World::Current());
}

void WorldData::DestroyMarked() {
    // Whoever is told may mark more.
    while (!MarkedObjects.empty() || !MarkedBehaviours.empty()) {
        // Taking the whole list out first lets DestroyNow mark more without disturbing this loop;
        // those wait for the next round.
        for (Behaviour* behaviour : std::exchange(MarkedBehaviours, {}))
            behaviour->DestroyNow();
        for (SceneObject* object : std::exchange(MarkedObjects, {}))
            object->DestroyNow();
    }
}

// Everything that holds plain pointers to dead objects must let go of them before the memory is
// freed. IsAlive reads the object itself, so it can't be asked afterwards.
void WorldData::FreeUnusedMemory() {
    if (!MemoryAccess::HasUnused()) return;
    Loop.Prune();
    ObjectAccess::PruneLayouts();
    std::erase_if(MarkedObjects, [](const SceneObject* object) { return !object->IsAlive(); });
    std::erase_if(MarkedBehaviours, [](const Behaviour* behaviour) { return !behaviour->IsAlive(); });
    MemoryAccess::FreeUnused();
}

// Goes over copies, as a visit may add or remove scenes and roots. Each scene's roots are copied
// when its turn comes, the kept ones last.
void WorldData::VisitRoots(const std::function<void(SceneObject&)>& visit) const {
    for (const Scene* scene : std::vector(Scenes.Loaded))
        for (SceneObject* root : std::vector(scene->Roots()))
            visit(*root);
    for (SceneObject* root : std::vector(Scenes.Kept->Roots()))
        visit(*root);
}

}

World::World(WorldSettings settings) {
    if (current) throw InvalidOperationException("There is a world already.");
    _data = std::make_unique<Detail::WorldData>(std::move(settings));
    // Set before the systems are made, so that they can already use World::Current. FindSystem
    // gives them only the systems made before them.
    current = this;
    try {
        for (const SystemKind& kind : SystemKinds()) {
            std::unique_ptr<WorldSystem> system = kind.Make(*this);
            _data->Systems.push_back({*kind.Type, std::move(system)});
        }
    } catch (...) {
        // The destructor doesn't run when a constructor throws, so the systems go here, last made
        // first, while the world can still be reached.
        while (!_data->Systems.empty())
            _data->Systems.pop_back();
        current = nullptr;
        throw;
    }
}

// Objects go first, while the systems that their callbacks may use are still there. The systems
// follow in reverse order, and the world can be reached until the last one is gone.
World::~World() {
    DropAllFlows();
    _data->VisitRoots([](SceneObject& root) { root.DestroyNow(); });
    _data->DestroyMarked();
    // What the last callbacks began.
    DropAllFlows();
    _data->GameTimers.Clear();
    _data->RealTimers.Clear();
    _data->Loop.Prune();
    ObjectAccess::PruneLayouts();
    MemoryAccess::FreeAll();
    while (!_data->Systems.empty())
        _data->Systems.pop_back();
    current = nullptr;
}

World& World::Current() {
    if (!current) throw InvalidOperationException("There is no world.");
    return *current;
}

bool World::Exists() {
    return current != nullptr;
}

const WorldSettings& World::Settings() const {
    return _data->Settings;
}

bool World::AddSystem(const std::type_info& type, int order, std::function<std::unique_ptr<WorldSystem>(World&)> make) {
    // Equal orders keep the sequence in which they were added: with 10 and 20 there, another 10
    // goes between them. A world reads the list only in its constructor, so later additions count
    // for the next world.
    SystemKinds().insert(std::ranges::upper_bound(SystemKinds(), order, {}, &SystemKind::Order),
                         {&type, order, std::move(make)});
    return true;
}

WorldSystem& World::FindSystem(const std::type_info& type) {
    // Compares with the registered type exactly; asking for a base class of it finds nothing.
    for (const WorldPart& part : _data->Systems)
        if (part.Type == type) return *part.System;
    throw InvalidOperationException("The world has no " + ShortTypeName(type) + ".");
}

void World::VisitAll(bool inactiveToo, const std::function<void(Behaviour*)>& visit) {
    _data->VisitRoots([&](SceneObject& root) {
        for (Behaviour* behaviour : root.FindAll<Behaviour>(inactiveToo))
            visit(behaviour);
    });
}

// --- the frame

namespace {

// An exception from one system is reported and the others still get their call.
template <class Call>
void ForEachSystem(const Detail::WorldData& data, Call call) {
    for (const WorldPart& part : data.Systems) {
        WorldSystem& system = *part.System;
        try {
            call(system);
        } catch (...) {
            ReportUnhandled(std::current_exception(), ShortTypeName(typeid(system)));
        }
    }
}

// Makes as many whole steps as fit up to the game time and leaves the rest for later frames. With
// a step of 0.02, physics at 1.00 and the game at 1.05, it steps to 1.02 and 1.04 and stops, as
// 1.06 is too far.
void RunPhysics(Detail::WorldData& data) {
    WorldClock& clock = data.Clock;
    while (true) {
        // Asked anew each time: a step may change it.
        const float step = clock.PhysicsStep;
        if (step <= 0.0f) {
            // Keeps up with the game time, so that there is nothing to catch up on when steps are
            // turned on again.
            clock.Physics = clock.Game;
            return;
        }
        if (clock.Physics + double(step) > clock.Game + TimerList::Tolerance) return;
        clock.Physics += double(step);
        clock.IsInPhysics = true;
        data.Loop.StartPending();
        data.Loop.Run(BehaviourLoop::Physics);
        data.EveryPhysicsStep.Tick();
        ForEachSystem(data, [step](WorldSystem& system) { system.PhysicsStep(step); });
        data.Routines.Run(RoutineWait::Kind::PhysicsStep);
        clock.IsInPhysics = false;
    }
}

}

void World::Frame(double realSeconds) {
    Detail::WorldData& data = *_data;
    WorldClock& clock = data.Clock;
    // Counted up before anything runs: timers compare their first frame with this number.
    ++clock.Frame;
    clock.UnscaledDelta = float(realSeconds);
    const double scale = clock.IsHeld ? 0.0 : double(clock.Scale);
    // The limit applies after scaling. A frame of 0.5 s at scale 1 moves Game and Seen by 0.1 but
    // Real by 0.5, so a long hitch doesn't bring a flood of physics steps.
    clock.Delta = std::min(float(realSeconds * scale), 0.1f);
    clock.Real += realSeconds;
    clock.Seen += std::min(realSeconds, 0.1);
    clock.Game += std::min(realSeconds * scale, 0.1);
    data.EveryFrame.BeginFrame();
    data.EveryPhysicsStep.BeginFrame();
    // Taken out now, so that a WaitFrame begun during this frame lands in the new one and ends in
    // the next frame.
    const Completion<> frame = std::exchange(data.NextFrame, {});

    ForEachSystem(data, [](WorldSystem& system) { system.Input(); });
    Workers::Deliver();
    // Exchanged before it succeeds, so whoever waits again from here waits for the next frame.
    std::exchange(data.NextLoads, {}).Succeed();
    RunPhysics(data);
    data.Loop.StartPending();
    data.Loop.Run(BehaviourLoop::Frame);

    data.EveryFrame.Tick();
    frame.Succeed();
    data.GameTimers.Run(clock.Game, clock.Frame);
    data.RealTimers.Run(clock.Real, clock.Frame);
    ForEachSystem(data, [](WorldSystem& system) { system.Animate(); });
    data.Routines.Run(RoutineWait::Kind::Frame);

    // What was made meanwhile starts before it is drawn for the first time.
    data.Loop.StartPending();
    data.Loop.Run(BehaviourLoop::Late);
    // After the last behaviour run and before drawing, so that what was marked this frame isn't
    // drawn any more.
    data.DestroyMarked();
    Draw();
    // What these routines mark for destruction stays until DestroyMarked in the next frame.
    data.Routines.Run(RoutineWait::Kind::EndOfFrame);
    data.FreeUnusedMemory();
}

// No system draws before all have had their layout call and ArrangeAll has run.
void World::Draw() {
    ForEachSystem(*_data, [](WorldSystem& system) { system.Layout(); });
    ObjectAccess::ArrangeAll();
    ForEachSystem(*_data, [](WorldSystem& system) { system.Draw(); });
}

// Leaves the clock alone; only Time::SetHeld stops the game time.
void World::Pause(bool isPaused) {
    VisitAll(false, [isPaused](Behaviour* behaviour) { BehaviourAccess::Pause(*behaviour, isPaused); });
    _data->Paused.Emit(isPaused);
}

void World::Focus(bool hasFocus) {
    // Set first, so that behaviours asking HasFocus in their callback get the new value.
    _data->HasFocus = hasFocus;
    VisitAll(false, [hasFocus](Behaviour* behaviour) { BehaviourAccess::Focus(*behaviour, hasFocus); });
}

bool World::HasFocus() const {
    return _data->HasFocus;
}

void World::Quit() {
    // The flag is raised before anyone is told, so a Quit from within a callback, or a second one,
    // does nothing.
    if (std::exchange(_data->IsQuitting, true)) return;
    VisitAll(false, [](Behaviour* behaviour) { BehaviourAccess::Quit(*behaviour); });
}

bool World::IsQuitting() const {
    return _data->IsQuitting;
}

Stream<bool>& PauseListener() {
    return Detail::CurrentWorld().Paused;
}

// --- look-ups

SceneObject* FindByTag(std::string_view tag) {
    const auto& tagged = Detail::CurrentWorld().Tagged;
    const auto found = tagged.find(std::string(tag));
    if (found != tagged.end())
        for (SceneObject* object : found->second)
            if (object->IsActive()) return object;
    return nullptr;
}

SceneObject* FindByName(std::string_view name) {
    // Depth first, a parent before its children. An inactive object hides everything below it.
    const auto walk = [name](const auto& self, SceneObject& object) -> SceneObject* {
        if (!object.IsActive()) return nullptr;
        if (object.Name() == name) return &object;
        for (SceneObject* child : object.Children())
            if (SceneObject* found = self(self, *child)) return found;
        return nullptr;
    };
    SceneObject* first = nullptr;
    Detail::CurrentWorld().VisitRoots([&](SceneObject& root) {
        // VisitRoots can't be stopped, so the remaining roots are merely passed over once
        // something is found.
        if (!first) first = walk(walk, root);
    });
    return first;
}

}
