#include <gmock/gmock.h>

#include <filesystem>
#include <map>

#include "engine/core/file.h"
#include "engine/core/text.h"

namespace {

// Which folder of src may use which: its own line and those above it, never one below.
const std::vector<std::string> Order = {
    "engine/core",
    "engine/scene",
    "engine/input",
    "engine/draw",
    "engine/audio engine/stage engine/web",
    "engine/motion engine/physics",
    "engine/splines engine/ui",
    "platform",
    "framework",
    "http",
    "model",
    "base",
    "common",
    // The subsystems of the game, which show and ask each other.
    "analytics boxes currencies developer dice events garage hunts offers progress race race_engine race_screens "
    "research "
    "roulette settings store tracks tutorial",
    "hub data_rules",
    "app",
};

std::string FolderOf(const std::string& path) {
    const std::vector<std::string> parts = Engine::Split(path, '/');
    return parts[0] == "engine" ? parts[0] + "/" + parts[1] : parts[0];
}

}

TEST(Includes, NeverGoUp) {
    std::map<std::string, std::size_t> levels;
    for (std::size_t level = 0; level < Order.size(); ++level)
        for (const std::string& folder : Engine::Split(Order[level], ' '))
            levels[folder] = level;

    const std::string begin = "#include \"";
    std::size_t count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const std::string file = entry.path().lexically_relative("src").generic_string();
        const std::string folder = FolderOf(file);
        ASSERT_TRUE(levels.contains(folder)) << "Give src/" << folder << " its place in the order.";
        int number = 0;
        for (const std::string& line : Engine::Split(Engine::ReadFile(entry.path()), '\n')) {
            ++number;
            if (!Engine::StartsWith(line, begin)) continue;
            const std::string target = FolderOf(line.substr(begin.size()));
            ++count;
            ASSERT_TRUE(levels.contains(target)) << "src/" << file << ":" << number << ": " << line;
            EXPECT_LE(levels[target], levels[folder]) << "src/" << file << ":" << number << ": " << line << "\n"
                                                      << folder << " lies below " << target << ".";
        }
    }
    EXPECT_GT(count, 1000u);
}
