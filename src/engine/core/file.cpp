#include "engine/core/file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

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
    OpenFile(OpenFile&& other) noexcept : Handle(std::exchange(other.Handle, -1)) {}
    OpenFile& operator=(const OpenFile&) = delete;
    ~OpenFile() {
        if (Handle >= 0) ::close(Handle);
    }
};

// An empty file that belongs to one writer, whether a thread or a program, until it is renamed. One that a killed
// writer has left is used again, so that they don't pile up.
OpenFile Claim(const std::filesystem::path& file) {
    constexpr int mostAttempts = 1000;
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        OpenFile claimed(file, O_WRONLY | O_CREAT);
        if (claimed.Handle < 0) {
            // Left by another user of the device, perhaps.
            if (attempt == 0 && ::unlink(file.c_str()) == 0) continue;
            Fail("can't create", file);
        }
        while (::flock(claimed.Handle, LOCK_EX) != 0 && errno == EINTR) {
        }
        struct stat mine = {};
        struct stat there = {};
        if (::fstat(claimed.Handle, &mine) != 0) Fail("can't look at", file);
        // Whoever had it before may have renamed it meanwhile.
        if (::stat(file.c_str(), &there) != 0 || mine.st_ino != there.st_ino) continue;
        if (::ftruncate(claimed.Handle, 0) != 0) Fail("can't empty", file);
        return claimed;
    }
    Fail("others keep writing", file);
}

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
    const std::filesystem::path folder = file.has_parent_path() ? file.parent_path() : ".";
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const std::filesystem::path beside = folder / (file.filename().string() + ".new");
    const OpenFile output = Claim(beside);
    try {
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
