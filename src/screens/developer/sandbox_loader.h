#pragma once

#include "framework/scenes_service.h"

namespace Tavren::Services {

struct SandboxSceneReference final : Lumo::ISceneReference {
    std::string Name() const override { return "SandboxPilot"; }
    int Index() const override { return 0; }
};

// Opens a scene for trials, and gives its physics a second to come to rest behind the loading screen.
class SandboxLoader final : public Lumo::ISceneLoader {
public:
    static constexpr int SettlingSteps = 50;

    const Lumo::ISceneReference& Scene() const override { return _scene; }
    Engine::Task<> OnBeforeLoadAsync(Lumo::ILoadingRenderer*) override { return {}; }
    Engine::Task<> OnAfterLoadAsync(Engine::Scene* loaded, Lumo::ILoadingRenderer* renderer) override;

private:
    SandboxSceneReference _scene;
};

}
