/*
 * Reads the sources under src and checks that their quoted includes point only to the same folder
 * or to one earlier in a fixed order. Each file becomes a File, whose place in that order is
 * compared with the place of what it includes. Between services a second rule holds: one may
 * include another's interface but not its implementation. Paths are relative, so the test has to
 * run from the folder that contains src.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "engine/core/file.h"
#include "engine/core/text.h"

namespace {

namespace fs = std::filesystem;

// A folder of src knows itself and what stands before it.
const std::vector<std::string> Order = {
    "engine/core",
    "engine/scene",
    "engine/input",
    "engine/draw",
    "engine/audio",
    "engine/stage",
    "engine/web",
    "engine/motion",
    "engine/physics",
    "engine/ui",
    "engine/splines",
    "platform",
    "framework",
    "http",
    "model",
    "data_rules",
    "base",
    "common",
    "services",
    "race_engine",
    // What many screens are made of.
    "screens/parts",
    "screens/buying",
    "screens/rewards",
    // One subsystem each.
    "screens/tutorial",
    "screens/developer",
    "screens/settings",
    "screens/boxes",
    "screens/dice",
    "screens/hunts",
    "screens/roulette",
    "screens/research",
    "screens/garage",
    "screens/store",
    "screens/events",
    // What brings them together.
    "screens/race",
    "screens/hub",
    "app",
};

struct File {
    explicit File(const std::string& path) : Path(path), Parts(Engine::Split(path, '/')) {}

    std::string Path;
    std::vector<std::string> Parts;

    // The folders of "engine" and "screens" are ranked one level deeper: "screens/hub/a.h" gives
    // "screens/hub", but "services/store/a.h" gives just "services". A file directly in "engine"
    // would give its own name and find no place.
    std::string Folder() const {
        return Parts[0] == "engine" || Parts[0] == "screens" ? Parts[0] + "/" + Parts[1] : Parts[0];
    }
    // A folder that isn't listed gets Order.size(), one past the last place.
    std::size_t Place() const { return std::size_t(std::ranges::find(Order, Folder()) - Order.begin()); }
    bool IsOfService() const { return Parts[0] == "services"; }
    // What a service is to the others.
    bool IsInterface() const {
        const std::string& name = Parts.back();
        // A header with a .cpp of the same name beside it is an implementation, whatever its name
        // ends with.
        return name.ends_with("_service.h") && !name.starts_with("nop_") && !name.starts_with("proxy_") &&
               !fs::exists(fs::path("src") / Path.substr(0, Path.size() - 2).append(".cpp"));
    }
};

std::string WhatIsWrong(const File& file, const File& included) {
    // This comes first because an unlisted folder has the highest place of all, and would
    // otherwise be reported as a wrong order.
    if (included.Place() == Order.size()) return "src/" + included.Folder() + " has no place in the order.";
    if (included.Place() > file.Place()) return file.Folder() + " stands before " + included.Folder() + ".";
    // Services share one place in the order, so the check above lets them include each other
    // freely.
    if (file.IsOfService() && included.IsOfService() && file.Parts[1] != included.Parts[1] && !included.IsInterface())
        return "services/" + file.Parts[1] + " may know another service by its interface only.";
    return "";
}

}

TEST(Includes, GoOneWay) {
    const std::string begin = "#include \"";
    std::size_t count = 0;
    for (const auto& entry : fs::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const File file(entry.path().lexically_relative("src").generic_string());
        ASSERT_LT(file.Place(), Order.size()) << "Give src/" << file.Folder() << " its place in the order.";
        int number = 0;
        for (const std::string& line : Engine::Split(Engine::ReadFile(entry.path()), '\n')) {
            ++number;
            if (!line.starts_with(begin)) continue;
            ++count;
            // The last character is cut off as the closing quote, so nothing may follow it on the
            // line: #include "a/b.h" has 16 characters, and 16 - 10 - 1 leaves the 5 of a/b.h.
            const std::string wrong =
                WhatIsWrong(file, File(line.substr(begin.size(), line.size() - begin.size() - 1)));
            EXPECT_EQ(wrong, "") << "src/" << file.Path << ":" << number << ": " << line;
        }
    }
    // If the search found hardly any includes, the test would pass without having checked much.
    EXPECT_GT(count, 1000u);
}
