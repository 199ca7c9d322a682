/*
 * Switches the game from one scene to another behind a loading screen, and finds a way on when
 * that fails. SwitchAsync runs LoadAsync, which brings in the new scene and unloads the old one,
 * then RenderAsync, which hands over to an entry object in it. _previous and _current are updated
 * step by step, since RecoverAsync judges by them what it can return to and what it must unload.
 * _isLocked turns other switches away while a scene loads, and _switches shows a finished switch
 * whether a newer one has begun.
 */
#include "framework/async_scenes_service.h"

#include <algorithm>

#include "engine/scene/world.h"
#include "framework/loading_service.h"

namespace Lumo {

namespace {

constexpr std::string_view DefaultRendererObjectId = "LoadingRenderer";
constexpr std::string_view DefaultEntryObjectId = "Behaviour";
constexpr std::string_view BackupEntryObjectId = "Behaviours";
// Scenes that can't be gone back to, and the one that always can be opened.
constexpr std::string_view BootScene = "Root";
constexpr std::string_view HubScene = "Main";

// Compares addresses with the list of loaded scenes and doesn't read the scene itself, so a
// pointer to a scene that is gone gives false, as null does.
bool IsLoaded(const Engine::Scene* scene) {
    return scene && std::ranges::count(Engine::Scenes::Loaded(), scene) > 0;
}

std::optional<Engine::Task<>> RenderPlainly(Engine::SceneObject& root) {
    ISceneEntry* entry = root.Get<ISceneEntry>();
    return entry ? std::optional(entry->RenderAsync()) : std::nullopt;
}

}

AsyncScenesService::AsyncScenesService(Engine::Many<ISceneLoader> sceneLoaders, ILoadingRenderer* loadingRenderer)
    : _sceneLoaders(std::move(sceneLoaders)),
      _loadingRenderer(loadingRenderer ? loadingRenderer : TryFindDefaultRenderer()) {}

// Takes the first behaviour that both sits on an object of that name and is an ILoadingRenderer;
// others on the same object are passed over. Null when there is no world, no active scene or no
// match, and switches then run without a loading screen.
ILoadingRenderer* AsyncScenesService::TryFindDefaultRenderer() {
    const Engine::Scene* active = Engine::World::Exists() ? Engine::Scenes::Active() : nullptr;
    if (!active) return nullptr;
    for (const Engine::SceneObject* root : active->Roots())
        for (const Engine::SceneObject* child : root->Children())
            for (Engine::Behaviour* behaviour : child->FindAll<Engine::Behaviour>(true))
                if (behaviour->Object().Name() == DefaultRendererObjectId)
                    if (auto* renderer = dynamic_cast<ILoadingRenderer*>(behaviour)) return renderer;
    return nullptr;
}

ISceneLoader& AsyncScenesService::FindSceneLoader(std::type_index loader) const {
    for (ISceneLoader& one : _sceneLoaders)
        if (std::type_index(typeid(one)) == loader) return one;
    throw Engine::InvalidOperationException("can't find scene loader for TLoader");
}

Engine::Task<> AsyncScenesService::SwitchAsync(std::type_index loader, RenderEntry render) {
    // A call during a load is dropped: its task ends without a switch and without an error.
    if (_isLocked) co_return;
    ISceneLoader& found = FindSceneLoader(loader);
    _isLocked = true;
    // Once the lock is off, a second switch can begin while this one renders. Switch 1 then finds
    // _switches at 2 when it ends, and leaves the loading screen and the recovery to switch 2.
    const int thisSwitch = ++_switches;
    _isPlainHub = found.Scene().Name() == HubScene && !render;
    _previous = Engine::Scenes::Active();
    _current = nullptr;

    std::exception_ptr error;
    try {
        co_await LoadAsync(found);
        _isLocked = false;
        co_await RenderAsync(found.Scene().Name(), std::move(render));
    } catch (...) {
        error = std::current_exception();
    }
    // When another switch has begun meanwhile, it looks after the loading screen.
    if (thisSwitch == _switches) {
        _hasFailed = error != nullptr;
        if (error)
            co_await RecoverAsync(error);
        else if (_loadingRenderer)
            _loadingRenderer->Disable(&found.Scene());
    }
    // The caller gets the error even after a successful recovery, and also when a newer switch has
    // taken over.
    if (error) std::rethrow_exception(error);
}

Engine::Task<> AsyncScenesService::LoadAsync(ISceneLoader& loader) {
    const ISceneReference& scene = loader.Scene();
    if (_loadingRenderer) _loadingRenderer->Enable(&scene);
    co_await loader.OnBeforeLoadAsync(_loadingRenderer);

    const Engine::SceneOperation loading = Engine::Scenes::LoadAsync(scene.Name());
    if (_loadingRenderer)
        loading.ProgressListener().Subscribe([this](float progress) { _loadingRenderer->Report({progress, {}}); });
    co_await loading.Finished();
    // _previous is still loaded here, so a scene that is opened again from itself exists twice
    // under this name; the last one is the new one.
    _current = Engine::Scenes::FindLast(scene.Name());
    if (!_current || !_current->IsLoaded())
        throw Engine::InvalidOperationException("The scene " + scene.Name() + " did not load.");

    co_await loader.OnAfterLoadAsync(_current, _loadingRenderer);
    Engine::Scenes::SetActive(_current);
    // The old scene goes only after the new one is active. _previous is cleared first, so a
    // failure from here on, in rendering too, finds no scene to return to and leads to the hub.
    co_await UnloadSceneAsync(std::exchange(_previous, nullptr));
}

Engine::Task<> AsyncScenesService::RenderAsync(std::string sceneName, RenderEntry render) {
    // Put together before the default takes the place of an empty render, because afterwards the
    // two cases look alike.
    const std::string missing = (render ? "can't find scene entry for " : "can't find scene entry ") + sceneName;
    if (!render) render = RenderPlainly;
    std::vector<Engine::SceneObject*> roots;
    if (IsLoaded(_current)) roots = _current->Roots();
    for (Engine::SceneObject* root : roots) {
        if (root->Name() != DefaultEntryObjectId && root->Name() != BackupEntryObjectId) continue;
        if (const std::optional<Engine::Task<>> rendering = render(*root)) {
            co_await *rendering;
            co_return;
        }
    }
    throw Engine::InvalidOperationException(missing);
}

Engine::Task<> AsyncScenesService::UnloadSceneAsync(Engine::Scene* scene) {
    if (IsLoaded(scene)) co_await Engine::Scenes::UnloadAsync(scene).Finished();
    co_await Engine::Scenes::ReleaseUnusedAssets();
}

Engine::Task<> AsyncScenesService::RecoverAsync(std::exception_ptr error) {
    // Taking the flag back makes sure that one failure is handled once; a further call returns at
    // once.
    if (!std::exchange(_hasFailed, false)) co_return;
    Engine::Scene* previous = std::exchange(_previous, nullptr);
    Engine::Scene* current = std::exchange(_current, nullptr);
    if (IsLoaded(previous) && previous->Name() != BootScene) {
        Engine::Scenes::SetActive(previous);
        // _current is set when the new scene loaded but a later step failed. It must go, or it
        // would stay beside the scene that is returned to.
        if (current != previous && IsLoaded(current)) co_await UnloadSceneAsync(current);
        _isLocked = false;
        if (_loadingRenderer) _loadingRenderer->Disable(nullptr);
        co_return;
    }

    // There is no way back: the hub opens, as it does at the start. Only when that is what failed, the player is told.
    _isLocked = false;
    for (ISceneLoader& hub : _sceneLoaders) {
        // When the plain hub itself has just failed, every loader is skipped and the exception is
        // shown, which keeps a broken hub from opening itself again and again.
        if (_isPlainHub || hub.Scene().Name() != HubScene) continue;
        const Engine::Task<> opening = SwitchAsync(typeid(hub), {});
        Engine::Start(opening);
        co_await opening.Settled();
        co_return;
    }
    if (_loadingRenderer) _loadingRenderer->RenderException(error);
}

}
