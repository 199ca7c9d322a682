/*
 * Starts the program: it either answers a question from the command line and leaves, or finds the
 * assets, sets the build settings and runs the game in a window until that closes. The settings
 * have to be set before Run, which reads them to decide how the mouse is presented. Failures are
 * thrown up to main, which logs them and shows a message box, except for malformed build settings,
 * which go to the terminal.
 */
#include <SDL.h>

#include <cstdio>
#include <cstdlib>

#include "engine/audio/audio_clip.h"
#include "engine/core/file.h"
#include "engine/core/log.h"
#include "engine/draw/game_window.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/unsafe_context_container.h"
#include "platform/build_settings.h"
#include "platform/device_preferences.h"

namespace fs = std::filesystem;

namespace {

// The player's own, as the system's rules for such folders say.
fs::path PlayerFolder() {
    // A relative or empty value counts as unset. "/data" gives "/data/tavren", while "data" falls
    // through to HOME, where "/home/me" gives "/home/me/.local/share/tavren".
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && fs::path(data).is_absolute()) return fs::path(data) / "tavren";
    const char* home = std::getenv("HOME");
    if (!home || !*home) throw Engine::IoException("There is no home folder to keep the game in.");
    return fs::path(home) / ".local/share/tavren";
}

// In the folder that the game was started from, or in one above the program.
fs::path AssetFolder() {
    std::error_code ignored;
    // On failure the path is empty, the loop below doesn't run, and only the working folder is
    // left to try.
    const fs::path program = fs::read_symlink("/proc/self/exe", ignored);
    // For a program at /opt/tavren/bin/game this tries /opt/tavren/bin, /opt/tavren, /opt and then
    // /. The nearest folder wins.
    for (fs::path folder = program.parent_path(); !folder.empty(); folder = folder.parent_path()) {
        if (fs::exists(folder / "assets/theme.xml")) return folder / "assets";
        // The parent of the root is the root itself, so the path never becomes empty and the loop
        // would not end without this.
        if (folder == folder.parent_path()) break;
    }
    // Tried last. The result is relative, so it holds only while the process stays in its working
    // folder.
    if (fs::exists("assets/theme.xml")) return "assets";
    throw Engine::IoException("The folder \"assets\" is missing beside the game.");
}

void Run(const fs::path& assets) {
    Engine::Window::RequireDisplay("Tavren");
    Engine::WorldSettings settings;
    settings.Assets = assets;
    settings.PersistentData = PlayerFolder();
    std::error_code error;
    // A folder that exists already returns false without an error, which is why the error is
    // tested and not the result.
    fs::create_directories(settings.PersistentData, error);
    if (error)
        throw Engine::IoException("The game can't keep anything in " + settings.PersistentData.string() + ": " +
                                  error.message() + ".");
    // Each of two games would write its own player over the other's.
    const Engine::FileLock lock(settings.PersistentData / "running");
    // The lock is a local of Run, outside the block below, so it is held until the world is gone
    // and the container has been disposed of.
    if (!lock.IsMine()) throw Engine::InvalidOperationException("The game is running already.");
    {
        Engine::World world(settings);
        // What runs as a phone has fingers.
        Engine::Input::PresentMouseAsTouch(Platform::Settings().Device != Platform::DeviceType::Editor);
        Engine::Start(Engine::Scenes::LoadAsync("Root").Finished());
        Engine::AudioClip::PrepareAll("MainAmbiance2", settings.PersistentData / "sounds");
        // The window's place is read and written under the same key, "window"; changing one of the
        // two would lose it between runs.
        Platform::Preferences& preferences = Platform::DevicePreferences();
        Engine::RunInWindow(world,
                            {.Title = "Tavren",
                             .Canvas = settings.Screen,
                             .LastPlace = preferences.GetText("window"),
                             .OnPlaceChange = [&](const std::string& place) { preferences.SetText("window", place); },
                             .Icon = "app_icon"});
    }
    // Comes after the block, whose end destroys the world, so the world's objects are gone before
    // the container is.
    Lumo::UnsafeContextContainer::Instance().Dispose();
}

}

int main(int argc, char** argv) {
    // Leaves out the program's own name: with an argc of 3 the span holds argv[1] and argv[2].
    const std::span<const char* const> arguments(argv + 1, std::size_t(argc - 1));
    // Comes before the search for assets, so an answer needs neither them nor a display.
    if (const auto answer = Platform::AnswerTo(arguments)) {
        std::fputs(answer->c_str(), stdout);
        return EXIT_SUCCESS;
    }
    try {
        const fs::path assets = AssetFolder();
        try {
            // Only a FormatException is caught right here; a file that can't be read, for example,
            // goes to the outer handler if it raises another kind.
            Platform::SetSettings(Platform::ReadBuildSettings(assets / "settings/build.json", arguments));
        } catch (const Engine::FormatException& error) {
            // Whoever writes arguments looks at the terminal.
            std::fprintf(stderr, "%s\n", error.Message().c_str());
            return EXIT_FAILURE;
        }
        Run(assets);
    } catch (const std::exception&) {
        // Has to be called inside the handler, where the exception is still the current one.
        const Engine::ErrorText error = Engine::Describe(std::current_exception());
        Engine::Log::Error(error.Kind + ": " + error.Message);
        // The null parent lets the box appear even when no window was ever opened.
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tavren can't start", error.Message.c_str(), nullptr);
        return EXIT_FAILURE;
    }
    return EXIT_SUCCESS;
}
