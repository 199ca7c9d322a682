#pragma once

#include <filesystem>
#include <mutex>
#include <string>

#include "engine/core/any.h"

namespace Platform {

// Lines of JSON, each with the time and the kind of what happened. Past a size the file is put aside and begun anew, so
// that it never grows beyond twice that. May be written from any thread; a full disk loses lines, nothing else.
class EventFile {
public:
    explicit EventFile(std::filesystem::path file, std::uintmax_t maxSize = 4 << 20);
    void Write(const std::string& kind, Engine::AnyMap members = {});

private:
    const std::filesystem::path _file;
    const std::uintmax_t _maxSize;
    std::mutex _guard;
};

}
