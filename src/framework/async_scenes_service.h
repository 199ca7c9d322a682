#pragma once

#include "engine/core/container.h"
#include "framework/scenes_service.h"

namespace Lumo {

class AsyncScenesService final : public IScenesService {
public:
    // Without a renderer, the one that stands in the active scene under the name "LoadingRenderer".
    AsyncScenesService(Engine::Many<ISceneLoader> sceneLoaders, ILoadingRenderer* loadingRenderer);

    Engine::Task<> RecoverAsync(std::exception_ptr error) override;

protected:
    Engine::Task<> SwitchAsync(std::type_index loader, RenderEntry render) override;

private:
    Engine::Task<> LoadAsync(ISceneLoader& loader);
    Engine::Task<> RenderAsync(std::string sceneName, RenderEntry render);
    Engine::Task<> UnloadSceneAsync(Engine::Scene* scene);
    ISceneLoader& FindSceneLoader(std::type_index loader) const;
    static ILoadingRenderer* TryFindDefaultRenderer();

    Engine::Many<ISceneLoader> _sceneLoaders;
    ILoadingRenderer* _loadingRenderer;
    Engine::Scene* _previous = nullptr;  // during a switch
    Engine::Scene* _current = nullptr;
    bool _isLocked = false;
    bool _hasFailed = false;   // and hasn't recovered yet
    bool _isPlainHub = false;  // what the latest switch opens: the hub without arguments
    int _switches = 0;         // begun so far
};

}
