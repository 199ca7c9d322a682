// Draws screens and other templates beside each other, to judge them while they are written. Nothing of the game runs:
// texts that code fills show their names.
// Usage: show_screens PICTURE.png TEMPLATE...
// A template is a path under assets/templates/, such as Overlays/RacePauseOverlay.
#include <filesystem>
#include <iostream>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "engine/core/task.h"
#include "engine/draw/frame_output.h"
#include "engine/draw/picture_file.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"

using namespace Engine;

namespace {

constexpr int Width = 563;
constexpr int Height = 1218;

void Draw(World& world, const std::string& path) {
    const Ref<SceneObject> canvas = SceneObject::Create("canvas");
    canvas->Add<Canvas>();
    canvas->SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
    const Template* source = Templates::Load(path);
    if (!source) throw ArgumentException("There is no template " + path + ".");
    const Ref<SceneObject> screen = Copy(source, &*canvas);
    for (Text* text : screen->FindAll<Text>())
        if (text->Content().empty()) text->SetText(text->Object().Name());
    // What pops up has done so.
    for (Behaviour* behaviour : screen->FindAll<Behaviour>())
        Tween::KillAll(behaviour->Object(), true);
    world.Draw();
    canvas->DestroyNow();
}

void Run(const std::filesystem::path& file, std::span<char* const> paths) {
    World world({.Assets = "assets", .PersistentData = std::filesystem::temp_directory_path()});
    // Screens miss the services that they are injected with.
    SetUnhandledHandler([](const ErrorText&, const std::string&) {});
    const auto texts = FromJson<std::map<std::string, std::string>>(ReadFile("assets/strings/strings-default.json"),
                                                                    JsonProfile::Strings);
    Text::SetDictionary([&texts](std::string_view key) { return texts.at(std::string(key)); });
    const auto target =
        std::make_shared<RenderTarget>(RenderTargetSettings{.Width = Width * int(paths.size()), .Height = Height});
    for (std::size_t i = 0; i < paths.size(); ++i) {
        auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(Width, Height, world.Settings().Screen));
        output->Target = target;
        output->Canvas.X += Width * int(i);
        output->View = output->Canvas;
        output->Clear();
        FrameOutput::SetCurrent(output);
        Draw(world, paths[i]);
    }
    WritePicture(Capture(*target), file);
    FrameOutput::SetCurrent(nullptr);
}

}

int main(int count, char** arguments) {
    if (count < 3) {
        std::cerr << "Usage: show_screens PICTURE.png TEMPLATE...\n";
        return 2;
    }
    try {
        Run(arguments[1], {arguments + 2, std::size_t(count - 2)});
    } catch (const std::exception&) {
        std::cerr << Describe(std::current_exception()).Message << "\n";
        return 1;
    }
    return 0;
}
