/*
 * Stands in for a scene switch by running the render callback against a throwaway entry object and
 * keeping the contexts it received.
 */
#include "support/test_scenes.h"

#include "base/scene_loaders.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

struct Entry final : Behaviour, Lumo::ISceneEntryOf<MainContext>, Lumo::ISceneEntryOf<CoreContext> {
    Shared<MainContext> Hub;
    Shared<CoreContext> Race;
    Task<> RenderAsync(Shared<MainContext> context) override {
        Hub = std::move(context);
        return {};
    }
    Task<> RenderAsync(Shared<CoreContext> context) override {
        Race = std::move(context);
        return {};
    }
};

}

Task<> TestScenes::SwitchAsync(std::type_index loader, RenderEntry render) {
    ++Switches;
    // Any loader other than MainLoader counts as "Core".
    Scene = loader == typeid(Tavren::Services::MainLoader) ? "Main" : "Core";
    const Ref<SceneObject> object = SceneObject::Create("entry");
    Entry& entry = object->Add<Entry>();
    if (render) co_await render(*object).value();
    // Copied after the render has finished and before the entry goes. Whatever was not rendered
    // becomes empty, so no context from an earlier switch lingers.
    Hub = entry.Hub;
    Race = entry.Race;
    object->Destroy();
}
