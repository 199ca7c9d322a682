// Opens the game's window with the runner, which nothing in the game opens. Swipe or use the arrow keys; R begins anew.
// Usage: play_runner
#include <filesystem>
#include <iostream>

#include "app/registrations.h"
#include "base/scene_loaders.h"
#include "engine/core/container.h"
#include "engine/draw/game_window.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/unsafe_context_container.h"

using namespace Engine;
using Tavren::Services::RunnerLoader;

namespace {

// Of the boot scene, what this one needs.
constexpr const char* BootObjects = R"(
<Object>
  <LoadingRendererBehaviour template="boot/LoadingScreen"/>
  <SharedEventSystemBehaviour name="Input"/>
  <BufferedStorageService name="Storage"/>
  <MonoAudioBehaviour name="Audio"><With><AudioListener/></With></MonoAudioBehaviour>
  <SharedObjectPoolService name="ObjectPools" template="race/ObjectPools"/>
  <TavrenUiService template="boot/Overlays"/>
</Object>)";

void Run() {
    // Nothing of the player's is touched.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "tavren-runner";
    std::filesystem::create_directories(folder);
    World world({.Assets = "assets", .PersistentData = folder});
    Container& container = Lumo::UnsafeContextContainer::Instance().Container();
    Tavren::Scenes::RegisterServices(container);
    const auto boot = Templates::Parse(BootObjects);
    const Ref<SceneObject> objects = boot->Copy();
    const auto open = [&container] { Start(container.Get<Lumo::IScenesService>().OpenAsync<RunnerLoader>()); };
    Input::KeyListener().Subscribe([open](Key key) {
        if (key == Key::R) open();
    });
    open();
    RunInWindow(world, {.Title = "Runner", .Canvas = world.Settings().Screen});
}

}

int main() {
    try {
        Run();
    } catch (const std::exception&) {
        std::cerr << Describe(std::current_exception()).Message << "\n";
        return 1;
    }
    Lumo::UnsafeContextContainer::Instance().Dispose();
    return 0;
}
