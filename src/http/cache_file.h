#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

namespace Webbo {

// One open file of a cache. Never follows a link out of the cache's folder.
class CacheFile {
public:
    // Null when it can't be opened.
    static std::unique_ptr<CacheFile> OpenToRead(const std::filesystem::path& path);
    static std::unique_ptr<CacheFile> OpenToAppend(const std::filesystem::path& path);
    ~CacheFile();
    CacheFile(const CacheFile&) = delete;
    CacheFile& operator=(const CacheFile&) = delete;

    const std::filesystem::path& Path() const { return _path; }
    std::int64_t Size() const;
    // Both raise an I/O error.
    std::string ReadToEnd();
    // Takes what was written off the text, also when it fails halfway.
    void Write(std::string_view& text);
    void WriteAll(std::string_view text) { Write(text); }

private:
    CacheFile(std::filesystem::path path, int handle) : _path(std::move(path)), _handle(handle) {}
    static std::unique_ptr<CacheFile> Open(const std::filesystem::path& path, int flags);

    std::filesystem::path _path;
    int _handle;
};

}
