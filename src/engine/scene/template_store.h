#pragma once

#include <filesystem>

namespace Engine {

// The templates that a world has read so far.
class TemplateStore {
public:
    explicit TemplateStore(std::filesystem::path folder) : _folder(std::move(folder)) {}

private:
    std::filesystem::path _folder;
};

}
