/*
 * Loads and unloads scenes in coroutines and answers questions about the loaded ones. Load and
 * Unload first wait for the world's NextLoads and then change its scene list; Finish wraps each of
 * them and turns its end into the success or failure of the SceneOperation that the caller holds.
 * Progress and result travel through one shared State. Loaded is kept in the order of loading,
 * which the choice of a new active scene and FindLast rely on.
 */
#include "engine/core/log.h"
#include "engine/scene/template_plan.h"
#include "engine/scene/template_store.h"
#include "engine/scene/world_data.h"

namespace Engine {

namespace {

// Enough to be quick, few enough for the loading screen to keep moving.
constexpr std::size_t nodesInAFrame = 400;
// What is destroyed may make something new in its scene, and that again.
constexpr int mostFarewells = 8;

using State = SceneOperation::State;

Task<> Load(std::string name, std::shared_ptr<State> state) {
    co_await Detail::CurrentWorld().NextLoads.Task();
    const PlannedTemplate* source = Detail::CurrentWorld().Templates->Find("scenes/" + name);
    if (!source) throw ArgumentException("There is no scene " + name + ".", "name");

    TemplateCopier copier(source->Plan(), true);
    // With 1000 nodes the calls make 400, 400 and 200; the last returns false, so no further wait
    // follows it.
    while (copier.Make(nodesInAFrame)) {
        state->Progress.Set(copier.Progress());
        co_await Detail::CurrentWorld().NextLoads.Task();
    }
    SceneList& scenes = Detail::CurrentWorld().Scenes;
    Scene* scene = scenes.All.emplace_back(ObjectAccess::MakeScene(name)).get();
    const std::vector<SceneObject*> tops = copier.Take();
    for (SceneObject* top : tops)
        ObjectAccess::Enter(*top, nullptr, scene);
    // The scene is listed, active if there was none, and marked as loaded before SettleActivity,
    // so whatever that runs finds it in place.
    scenes.Loaded.push_back(scene);
    if (!scenes.Active) scenes.Active = scene;
    ObjectAccess::SetLoaded(*scene, true);
    ObjectAccess::SettleActivity(tops);
    state->Progress.Set(1.0f);
}

Task<> Unload(Scene* scene, std::shared_ptr<State> state) {
    co_await Detail::CurrentWorld().NextLoads.Task();
    Detail::WorldData& world = Detail::CurrentWorld();
    if (!scene->IsLoaded()) co_return;
    // Each round goes over a copy, as destroying changes the scene's own list. Roots that appear
    // meanwhile wait for the next round.
    for (int round = 0; round < mostFarewells && !scene->Roots().empty(); ++round)
        for (SceneObject* root : std::vector(scene->Roots()))
            root->DestroyNow();
    if (!scene->Roots().empty())
        Log::Error("[Scene]: " + scene->Name() + " is gone, but " + scene->Roots().front()->Name() +
                   " is made again each time it is destroyed.");
    ObjectAccess::SetLoaded(*scene, false);
    std::erase(world.Scenes.Loaded, scene);
    // The scene has left the list by now, so back() is the latest one that remains: with A, B and
    // C loaded and C active, unloading C makes B active.
    if (world.Scenes.Active == scene)
        world.Scenes.Active = world.Scenes.Loaded.empty() ? nullptr : world.Scenes.Loaded.back();
    for (const WorldPart& part : world.Systems)
        part.System->SceneUnloaded();
    state->Progress.Set(1.0f);
}

Task<> Finish(Task<> work, std::shared_ptr<State> state) {
    co_await work.Settled();
    if (work.IsDone())
        state->Finished.Succeed();
    else
        state->Finished.Fail(work.Failure());
}

}

SceneOperation Scenes::LoadAsync(const std::string& name) {
    const auto state = std::make_shared<State>();
    Start(Finish(Load(name, state), state));
    return SceneOperation(state);
}

SceneOperation Scenes::UnloadAsync(Scene* scene) {
    // Thrown at the caller at once, unlike what fails inside the task, which ends up in the
    // operation.
    if (!scene) throw ArgumentNullException("scene");
    const auto state = std::make_shared<State>();
    Start(Finish(Unload(scene, state), state));
    return SceneOperation(state);
}

Scene* Scenes::Active() {
    return Detail::CurrentWorld().Scenes.Active;
}

void Scenes::SetActive(Scene* scene) {
    if (!scene || !scene->IsLoaded()) throw InvalidOperationException("Only a loaded scene can be the active one.");
    Detail::CurrentWorld().Scenes.Active = scene;
}

std::vector<Scene*> Scenes::Loaded() {
    return Detail::CurrentWorld().Scenes.Loaded;
}

Scene* Scenes::FindLast(std::string_view name) {
    const std::vector<Scene*>& loaded = Detail::CurrentWorld().Scenes.Loaded;
    // From the back, so of two scenes with the same name the one loaded later is found.
    const auto found =
        std::find_if(loaded.rbegin(), loaded.rend(), [name](Scene* scene) { return scene->Name() == name; });
    return found == loaded.rend() ? nullptr : *found;
}

Task<> Scenes::ReleaseUnusedAssets() {
    co_await Detail::CurrentWorld().NextLoads.Task();
    for (const WorldPart& part : Detail::CurrentWorld().Systems)
        part.System->ReleaseUnused();
}

}
