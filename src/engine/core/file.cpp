#include "engine/core/file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstring>

#include "engine/core/error.h"

namespace Engine {

namespace {

[[noreturn]] void Fail(const char* what, const std::filesystem::path& file) {
    throw IoException(std::string(what) + " " + file.string() + ": " + std::strerror(errno));
}

// Closes on every way out.
struct OpenFile {
    int Handle;
    OpenFile(const std::filesystem::path& file, int flags) : Handle(::open(file.c_str(), flags | O_CLOEXEC, 0644)) {}
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    ~OpenFile() {
        if (Handle >= 0) ::close(Handle);
    }
};

}

std::string ReadFile(const std::filesystem::path& file) {
    const OpenFile input(file, O_RDONLY);
    if (input.Handle < 0) Fail("can't open", file);
    struct stat status = {};
    ::fstat(input.Handle, &status);
    // One byte more than expected, so that the end shows at once.
    std::string content(std::size_t(status.st_size) + 1, '\0');
    std::size_t used = 0;
    while (true) {
        if (used == content.size()) content.resize(content.size() * 2);
        const ssize_t count = ::read(input.Handle, content.data() + used, content.size() - used);
        if (count == 0) break;
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("can't read", file);
        used += std::size_t(count);
    }
    content.resize(used);
    return content;
}

void ReplaceFile(const std::filesystem::path& file, std::string_view content) {
    static std::atomic<unsigned> count = 0;
    const std::filesystem::path folder = file.has_parent_path() ? file.parent_path() : ".";
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const std::filesystem::path beside =
        folder / (file.filename().string() + ".new-" + std::to_string(::getpid()) + "-" + std::to_string(count++));
    try {
        const OpenFile output(beside, O_WRONLY | O_CREAT | O_TRUNC);
        if (output.Handle < 0) Fail("can't create", beside);
        while (!content.empty()) {
            const ssize_t written = ::write(output.Handle, content.data(), content.size());
            if (written < 0 && errno == EINTR) continue;
            if (written < 0) Fail("can't write", beside);
            content.remove_prefix(std::size_t(written));
        }
        if (::fsync(output.Handle) != 0) Fail("can't flush", beside);
        if (::rename(beside.c_str(), file.c_str()) != 0) Fail("can't replace", file);
    } catch (...) {
        ::unlink(beside.c_str());
        throw;
    }
    // The new name itself has to reach the disk too.
    const OpenFile names(folder, O_RDONLY | O_DIRECTORY);
    if (names.Handle >= 0) ::fsync(names.Handle);
}

FileLock::FileLock(const std::filesystem::path& file)
    : _handle(::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644)),
      _isMine(::flock(_handle, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) {}

FileLock::~FileLock() {
    if (_handle >= 0) ::close(_handle);
}

}
