#include "http/cache_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "engine/core/error.h"

namespace Webbo {

std::unique_ptr<CacheFile> CacheFile::Open(const std::filesystem::path& path, int flags) {
    const int handle = ::open(path.c_str(), flags | O_CLOEXEC | O_NOFOLLOW, 0644);
    return handle < 0 ? nullptr : std::unique_ptr<CacheFile>(new CacheFile(path, handle));
}

std::unique_ptr<CacheFile> CacheFile::OpenToRead(const std::filesystem::path& path) {
    return Open(path, O_RDONLY);
}

std::unique_ptr<CacheFile> CacheFile::OpenToAppend(const std::filesystem::path& path) {
    return Open(path, O_WRONLY | O_CREAT | O_APPEND);
}

CacheFile::~CacheFile() {
    ::close(_handle);
}

std::int64_t CacheFile::Size() const {
    struct stat status = {};
    return ::fstat(_handle, &status) == 0 ? status.st_size : 0;
}

std::string CacheFile::ReadToEnd() {
    std::string content(std::size_t(Size()) + 1, '\0');
    std::size_t used = 0;
    while (true) {
        const ssize_t count = ::read(_handle, content.data() + used, content.size() - used);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throw Engine::IoException("can't read " + _path.string() + ": " + std::strerror(errno));
        if (count == 0) break;
        used += std::size_t(count);
        if (used == content.size()) content.resize(content.size() * 2);
    }
    content.resize(used);
    return content;
}

void CacheFile::Write(std::string_view& text) {
    while (!text.empty()) {
        const ssize_t count = ::write(_handle, text.data(), text.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throw Engine::IoException("can't write " + _path.string() + ": " + std::strerror(errno));
        text.remove_prefix(std::size_t(count));
    }
}

}
