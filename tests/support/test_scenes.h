#pragma once

#include <string>

#include "framework/scenes_service.h"
#include "model/hub.h"
#include "model/race.h"

// Opens no scene, but keeps what the latest one was to be opened with.
class TestScenes final : public Lumo::IScenesService {
public:
    int Switches = 0;
    std::string Scene;  // "Main" or "Core"
    Tavren::Models::Shared<Tavren::Models::MainContext> Hub;
    Tavren::Models::Shared<Tavren::Models::CoreContext> Race;

    Engine::Task<> RecoverAsync(std::exception_ptr) override { return {}; }

protected:
    Engine::Task<> SwitchAsync(std::type_index loader, RenderEntry render) override;
};
