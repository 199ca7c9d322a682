#pragma once

#include <exception>
#include <functional>
#include <optional>
#include <string>
#include <typeindex>

#include "engine/core/task.h"
#include "engine/scene/object.h"

namespace Engine {
class Scene;
}

namespace Lumo {

struct ILoadingRenderer;

struct ISceneReference {
    virtual ~ISceneReference() = default;
    virtual std::string Name() const = 0;
    virtual int Index() const = 0;
};

struct ISceneLoader {
    virtual ~ISceneLoader() = default;
    virtual const ISceneReference& Scene() const = 0;
    virtual Engine::Task<> OnBeforeLoadAsync(ILoadingRenderer* renderer) = 0;
    virtual Engine::Task<> OnAfterLoadAsync(Engine::Scene* loaded, ILoadingRenderer* renderer) = 0;
};

// The behaviour on a scene's top object "Behaviour" (or "Behaviours") that takes over when the scene has opened.
struct ISceneEntry {
    virtual ~ISceneEntry() = default;
    virtual Engine::Task<> RenderAsync() = 0;
};
template <class TArgs>
struct ISceneEntryOf {
    virtual ~ISceneEntryOf() = default;
    virtual Engine::Task<> RenderAsync(std::shared_ptr<const TArgs> args) = 0;
};

// Switches between scenes, one switch at a time: a request made meanwhile is dropped.
class IScenesService {
public:
    virtual ~IScenesService() = default;

    template <class TLoader>
    Engine::Task<> OpenAsync() {
        return SwitchAsync(typeid(TLoader), {});
    }
    // Null arguments render the entry without any.
    template <class TLoader, class TArgs>
    Engine::Task<> OpenAsync(std::shared_ptr<const TArgs> args) {
        if (!args) return OpenAsync<TLoader>();
        return SwitchAsync(typeid(TLoader),
                           [args = std::move(args)](Engine::SceneObject& root) -> std::optional<Engine::Task<>> {
                               ISceneEntryOf<TArgs>* entry = root.Get<ISceneEntryOf<TArgs>>();
                               return entry ? std::optional(entry->RenderAsync(args)) : std::nullopt;
                           });
    }
    // Back to the scene from before a failed switch. A switch does so by itself, and then fails.
    virtual Engine::Task<> RecoverAsync(std::exception_ptr error) = 0;

protected:
    // Renders the entry of a scene's top object; nothing when the object has no such entry. An empty one stands for the
    // entry without arguments.
    using RenderEntry = std::function<std::optional<Engine::Task<>>(Engine::SceneObject& root)>;
    virtual Engine::Task<> SwitchAsync(std::type_index loader, RenderEntry render) = 0;
};

}
