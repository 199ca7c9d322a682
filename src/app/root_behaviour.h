#pragma once

#include "framework/component_root_behaviour.h"
#include "framework/scenes_service.h"
#include "model/forward.h"

namespace Tavren::Scenes {

// Starts the game: the device's quality, all services, their start-up, then the first scene. Stands behind the other
// objects of the boot scene, so that those are awake when it begins.
class RootBehaviour final : public Lumo::ComponentRootBehaviour, public Lumo::ISceneEntry {
public:
    void Initialize() override;
    Engine::Task<> RenderAsync() override { return {}; }

private:
    void OnWake() override;
    Engine::Task<> StartAsync();
    Models::Shared<Models::SandboxContext> FetchSandboxContext();

    OPTIONAL_FIELD(Engine::SceneObject, _runtimeConsole);  // shows the log, on devices without a terminal
};

}
