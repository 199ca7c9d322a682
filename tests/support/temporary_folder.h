#pragma once

#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <string>

namespace Testing {

// A new folder, gone with everything in it at the end of the test.
struct TemporaryFolder {
    std::filesystem::path Path;

    TemporaryFolder() {
        static std::atomic<int> count = 0;
        Path = std::filesystem::temp_directory_path() /
               ("game-test-" + std::to_string(::getpid()) + "-" + std::to_string(count++));
        std::filesystem::create_directories(Path);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(Path, ignored);
    }
};

}
