/*
 * Describes the four scenes by name and index and gives each a loader that persists the buffered
 * storage before the scene loads. The loaders differ only in their scene reference, which the
 * shared template takes as its parameter.
 */
#pragma once

#include "base/buffered_storage_service.h"
#include "framework/scenes_service.h"

namespace Tavren::Services {

struct RootSceneReference final : Lumo::ISceneReference {
    std::string Name() const override { return "Root"; }
    // Indices run from 0 to 3 and are distinct: Root 0, Main 1, Core 2, Runner 3. Name and index
    // must go on meaning the same scene.
    int Index() const override { return 0; }
};
struct MainSceneReference final : Lumo::ISceneReference {
    std::string Name() const override { return "Main"; }
    int Index() const override { return 1; }
};
struct CoreSceneReference final : Lumo::ISceneReference {
    std::string Name() const override { return "Core"; }
    int Index() const override { return 2; }
};

// Everything is written to the disk before a scene opens.
template <class Reference>
class PersistingLoader : public Lumo::ISceneLoader {
public:
    explicit PersistingLoader(IBufferedStorageService& storageService) : _storageService(storageService) {}
    const Lumo::ISceneReference& Scene() const override { return _scene; }
    // Not a coroutine: Persist() has already run when the finished task is returned, whether or
    // not the caller awaits it. An exception from it leaves the call directly, not through the
    // task.
    Engine::Task<> OnBeforeLoadAsync(Lumo::ILoadingRenderer*) override {
        _storageService.Persist();
        return {};
    }
    Engine::Task<> OnAfterLoadAsync(Engine::Scene*, Lumo::ILoadingRenderer*) override { return {}; }

private:
    // Not owned; the storage must outlive the loader.
    IBufferedStorageService& _storageService;
    // Held by value, so the reference that Scene() returns is valid as long as the loader.
    Reference _scene;
};

class RootLoader final : public PersistingLoader<RootSceneReference> {
public:
    explicit RootLoader(IBufferedStorageService& storageService) : PersistingLoader(storageService) {}
};

// The hub.
class MainLoader final : public PersistingLoader<MainSceneReference> {
public:
    explicit MainLoader(IBufferedStorageService& storageService) : PersistingLoader(storageService) {}
};

// A small game for in between.
struct RunnerSceneReference final : Lumo::ISceneReference {
    std::string Name() const override { return "Runner"; }
    int Index() const override { return 3; }
};
// Persists like the others, so progress made before this game starts is written out first.
class RunnerLoader final : public PersistingLoader<RunnerSceneReference> {
public:
    explicit RunnerLoader(IBufferedStorageService& storageService) : PersistingLoader(storageService) {}
};

// The race.
class CoreLoader final : public PersistingLoader<CoreSceneReference> {
public:
    explicit CoreLoader(IBufferedStorageService& storageService) : PersistingLoader(storageService) {}
};

}
