#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/stream.h"
#include "engine/scene/object.h"

// The running game: scenes, the frame loop and its time. There is one world at a time.
//
// A frame: input, finished loads and requests, due physics steps, frame steps, ticks and timers, tweens, clips,
// animators, timelines and routines, late steps, deferred destruction, layout, drawing, end-of-frame routines.
namespace Engine {

namespace Detail {
struct WorldData;
}

class Scene {
public:
    const std::string& Name() const { return _name; }
    bool IsLoaded() const { return _isLoaded; }
    const std::vector<SceneObject*>& Roots() const { return _roots; }  // in order

private:
    friend struct ObjectAccess;
    Scene() = default;
    std::string _name;
    bool _isLoaded = false;
    std::vector<SceneObject*> _roots;
};

// One load or unload. Progress goes from 0 to 1 and is reported once a frame.
class SceneOperation {
public:
    struct State {
        Property<float> Progress{0.0f};
        Completion<> Finished;
    };
    explicit SceneOperation(std::shared_ptr<State> state) : _state(std::move(state)) {}
    Stream<float>& ProgressListener() const { return _state->Progress; }
    float Progress() const { return _state->Progress.Value(); }
    Task<> Finished() const { return _state->Finished.Task(); }

private:
    std::shared_ptr<State> _state;
};

class Scenes {
public:
    // Adds assets/templates/scenes/NAME to what is loaded. Its objects wake when it is complete, root after root.
    // Fails for a scene that there isn't.
    static SceneOperation LoadAsync(const std::string& name);
    static SceneOperation UnloadAsync(Scene* scene);
    static Scene* Active();
    static void SetActive(Scene* scene);  // raises an invalid operation for one that isn't loaded
    static std::vector<Scene*> Loaded();
    static Scene* FindLast(std::string_view name);  // null when there is none
    // Lets go of pictures, sounds and models that nothing uses any more.
    static Task<> ReleaseUnusedAssets();
};

class Time {
public:
    static double Game();          // seconds of game time since the start
    static double Real();          // seconds since the start, whatever the scale
    static double Seen();          // as Real, but at most 0.1 of each frame: while one lasts, nothing new is seen
    static float Delta();          // game time of this frame, at most 0.1; the step's length inside a physics step
    static float UnscaledDelta();  // real time of this frame
    static std::int64_t Frame();
    static float Scale();
    static void SetScale(float scale);
    static void SetHeld(bool isHeld);  // game time stands still meanwhile, whatever becomes of its scale
    static float PhysicsStep();
    static void SetPhysicsStep(float seconds);  // 0 or less means no physics
    static bool IsInPhysicsStep();              // true for whatever runs within one
    static int TargetFrameRate();
    static void SetTargetFrameRate(int framesPerSecond);
};

// From the next frame on.
Stream<Unit>& EveryFrame();
Stream<Unit>& EveryPhysicsStep();
// Minimising the window pauses.
Stream<bool>& PauseListener();

enum class TimerClock { Game, Unscaled };
// Called once, at the earliest in the next frame, unless the subscription ends before.
Subscription After(double seconds, std::function<void()> call, TimerClock clock = TimerClock::Game);
// Called at most once a frame; the first time after one period, or still in this frame, before it is drawn.
Subscription Every(double seconds, std::function<void()> call, bool atOnce = false,
                   TimerClock clock = TimerClock::Game);

// Waits for tasks. Delays run in real time and are over at once for 0 or less.
Task<> WaitFrame();
Task<> Delay(double seconds, CancellationToken token = {});
Task<> GameDelay(double seconds, CancellationToken token = {});

// The first active object with that tag or name, else null.
SceneObject* FindByTag(std::string_view tag);
SceneObject* FindByName(std::string_view name);

struct WorldSettings {
    std::filesystem::path Assets;          // read-only
    std::filesystem::path PersistentData;  // the player's
    Vector2 Screen{1125.0f, 2436.0f};      // canvas units; the size that the game is told
    bool HasPicture = true;                // false: nothing is drawn, for rules and simulations
};

// A part of the engine that takes part in every frame: physics, motion, sound, screens, drawing.
class WorldSystem {
public:
    virtual ~WorldSystem() = default;
    virtual void Input() {}                     // before anything else of the frame
    virtual void PhysicsStep(float seconds) {}  // after the behaviours' physics steps
    virtual void Animate() {}                   // with timers, between frame steps and late steps
    virtual void Layout() {}
    virtual void Draw() {}
    virtual void SceneUnloaded() {}
    virtual void ReleaseUnused() {}
};

class World {
public:
    explicit World(WorldSettings settings);
    ~World();  // drops flows, then scenes, then systems
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    static World& Current();  // raises an invalid operation when there is none
    static bool Exists();
    const WorldSettings& Settings() const;

    // One frame that took this long in real time.
    void Frame(double realSeconds);
    // Lays out and draws what there is now, without a frame passing: for pictures.
    void Draw();
    void Pause(bool isPaused);
    void Focus(bool hasFocus);
    bool HasFocus() const;
    void Quit();  // the loop ends after this frame
    bool IsQuitting() const;

    template <class T>
    T& System() {
        return dynamic_cast<T&>(FindSystem(typeid(T)));
    }
    // Lower orders come first in each phase.
    static bool AddSystem(const std::type_info& type, int order,
                          std::function<std::unique_ptr<WorldSystem>(World&)> make);
    void VisitAll(bool inactiveToo, const std::function<void(Behaviour*)>& visit);

private:
    friend struct WorldAccess;  // the engine's own way in; see scene/access.h
    WorldSystem& FindSystem(const std::type_info& type);
    std::unique_ptr<Detail::WorldData> _data;
};

// In all loaded scenes, in their order.
template <class T>
std::vector<T*> FindEverywhere(bool inactiveToo = false) {
    std::vector<T*> found;
    World::Current().VisitAll(inactiveToo, [&found](Behaviour* behaviour) {
        if (T* match = dynamic_cast<T*>(behaviour)) found.push_back(match);
    });
    return found;
}

}

// Makes a part of the engine with every world: WORLD_SYSTEM(PhysicsSystem, 10). Its constructor takes the World&.
#define WORLD_SYSTEM(Class, order)                                                                        \
    [[maybe_unused]] static const bool ENGINE_UNIQUE(worldSystem, __LINE__) = ::Engine::World::AddSystem( \
        typeid(Class), order, [](::Engine::World& world) -> std::unique_ptr<::Engine::WorldSystem> {      \
            return std::make_unique<Class>(world);                                                        \
        });
