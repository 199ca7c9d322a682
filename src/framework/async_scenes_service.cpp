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

bool IsLoaded(const Engine::Scene* scene) {
    return scene && std::ranges::count(Engine::Scenes::Loaded(), scene) > 0;
}

}

AsyncScenesService::AsyncScenesService(Engine::Many<ISceneLoader> sceneLoaders, ILoadingRenderer* loadingRenderer)
    : _sceneLoaders(std::move(sceneLoaders)),
      _loadingRenderer(loadingRenderer ? loadingRenderer : TryFindDefaultRenderer()) {}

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
    if (_isLocked) co_return;
    _isLocked = true;
    const int thisSwitch = ++_switches;
    _previous = Engine::Scenes::Active();
    _current = nullptr;

    std::exception_ptr error;
    try {
        ISceneLoader& found = FindSceneLoader(loader);
        co_await LoadAsync(found);
        _isLocked = false;
        co_await RenderAsync(found.Scene().Name(), std::move(render));
        if (thisSwitch == _switches && _loadingRenderer) _loadingRenderer->Disable(&found.Scene());
    } catch (const Engine::CanceledException&) {
        throw;
    } catch (...) {
        error = std::current_exception();
    }
    // Nobody is left behind the loading screen; when another switch has begun, it looks after that.
    if (error && thisSwitch == _switches) co_await RecoverAsync(error);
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
    _current = Engine::Scenes::FindLast(scene.Name());
    if (!_current || !_current->IsLoaded())
        throw Engine::InvalidOperationException("The scene " + scene.Name() + " did not load.");

    co_await loader.OnAfterLoadAsync(_current, _loadingRenderer);
    Engine::Scenes::SetActive(_current);
    co_await UnloadSceneAsync(std::exchange(_previous, nullptr));
}

Engine::Task<> AsyncScenesService::RenderAsync(std::string sceneName, RenderEntry render) {
    std::vector<Engine::SceneObject*> roots;
    if (IsLoaded(_current)) roots = _current->Roots();
    for (Engine::SceneObject* root : roots) {
        if (root->Name() != DefaultEntryObjectId && root->Name() != BackupEntryObjectId) continue;
        if (const std::optional<Engine::Task<>> rendering = render(*root)) {
            co_await *rendering;
            co_return;
        }
    }
    throw Engine::InvalidOperationException("can't find scene entry for " + sceneName);
}

Engine::Task<> AsyncScenesService::UnloadSceneAsync(Engine::Scene* scene) {
    if (IsLoaded(scene)) co_await Engine::Scenes::UnloadAsync(scene).Finished();
    co_await Engine::Scenes::ReleaseUnusedAssets();
}

Engine::Task<> AsyncScenesService::RecoverAsync(std::exception_ptr error) {
    Engine::Scene* previous = std::exchange(_previous, nullptr);
    Engine::Scene* current = std::exchange(_current, nullptr);
    if (!IsLoaded(previous) || previous->Name() == BootScene) {
        co_await OpenFallbackAsync(error);
        co_return;
    }
    Engine::Scenes::SetActive(previous);
    if (current != previous && IsLoaded(current)) co_await UnloadSceneAsync(current);
    if (_loadingRenderer) _loadingRenderer->Disable(nullptr);
    _isLocked = false;
}

// The scene from before is gone: the hub opens, and if even that fails, the player is told.
Engine::Task<> AsyncScenesService::OpenFallbackAsync(std::exception_ptr error) {
    ISceneLoader* hub = nullptr;
    for (ISceneLoader& loader : _sceneLoaders)
        if (loader.Scene().Name() == HubScene) hub = &loader;
    bool isOpen = false;
    const Engine::Scene* active = Engine::Scenes::Active();
    if (hub && !(active && active->Name() == HubScene)) {
        _isLocked = true;
        _previous = Engine::Scenes::Active();
        try {
            co_await LoadAsync(*hub);
            co_await RenderAsync(hub->Scene().Name(), [](Engine::SceneObject& root) -> std::optional<Engine::Task<>> {
                ISceneEntry* entry = root.Get<ISceneEntry>();
                return entry ? std::optional(entry->RenderAsync()) : std::nullopt;
            });
            isOpen = true;
        } catch (const std::exception&) {
            error = std::current_exception();
        }
    }
    _previous = _current = nullptr;
    _isLocked = false;
    if (!_loadingRenderer) co_return;
    if (isOpen)
        _loadingRenderer->Disable(nullptr);
    else
        _loadingRenderer->RenderException(error);
}

}
