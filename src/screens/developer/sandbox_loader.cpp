/*
 * Keeps the loading going for 50 physics steps after the scene has loaded, reporting progress from
 * 0 to 0.98 if there is a renderer.
 */
#include "screens/developer/sandbox_loader.h"

#include "engine/scene/world.h"
#include "framework/loading_service.h"

namespace Tavren::Services {

Engine::Task<> SandboxLoader::OnAfterLoadAsync(Engine::Scene*, Lumo::ILoadingRenderer* renderer) {
    for (int step = 0; step < SettlingSteps; ++step) {
        if (renderer) renderer->Report({float(step) / float(SettlingSteps)});
        co_await Engine::EveryPhysicsStep().Next();
    }
}

}
