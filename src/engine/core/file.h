#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Whole files. Errors are I/O errors that name the file; safe on any thread.
namespace Engine {

std::string ReadFile(const std::filesystem::path& file);
// Writes beside the file, flushes to the disk and renames over it: whatever happens meanwhile, the file holds either
// what it held before or all of the new content. Makes missing folders.
void ReplaceFile(const std::filesystem::path& file, std::string_view content);

// A mark that one program at a time can have, for as long as this lives; the system takes it from one that has died.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file);
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    ~FileLock();

    // Also where the disk knows no such marks.
    bool IsMine() const { return _isMine; }

private:
    int _handle;
    bool _isMine;
};

}
