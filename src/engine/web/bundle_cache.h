#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/web/download_handler.h"

namespace Engine {

class AssetBundle;

// Downloaded bundles in a folder, the least recently used ones going first when it grows too large.
class BundleCache {
public:
    // The registered one of that folder, or a new one.
    static std::shared_ptr<BundleCache> Of(const std::filesystem::path& folder);
    static void Remove(const std::shared_ptr<BundleCache>& cache);
    // Where downloads go; null while there is none.
    static std::shared_ptr<BundleCache> Current();
    static void SetCurrent(std::shared_ptr<BundleCache> cache);

    explicit BundleCache(std::filesystem::path folder) : _folder(std::move(folder)) {}
    const std::filesystem::path& Folder() const { return _folder; }
    bool IsValid() const;  // the folder is there and can be written to
    void SetMaximumSize(std::int64_t bytes) { _maximumSize = bytes; }
    void Clear();

    // From any thread. Writing raises an I/O error.
    std::optional<std::string> Read(std::string_view key);
    void Write(std::string_view key, std::string_view bytes);

private:
    std::filesystem::path FileOf(std::string_view key) const;
    void Trim(const std::filesystem::path& newest);

    const std::filesystem::path _folder;
    std::atomic<std::int64_t> _maximumSize = INT64_MAX;
    std::mutex _guard;
};

// Makes a bundle of what arrives. With an edition (a version or a hash) the current cache is asked first and keeps the
// download.
class BundleDownload final : public DownloadHandler {
public:
    BundleDownload(std::string url, std::uint32_t checksum, std::string edition = {});

    const std::shared_ptr<AssetBundle>& Bundle() const { return _bundle; }  // null until it has come

    std::optional<std::string> Find() override;
    void Decode(std::string& bytes) override;
    void Finish() override;
    std::string Description() const override;

private:
    const std::string _url;
    const std::uint32_t _checksum;
    const std::string _edition;
    const std::shared_ptr<BundleCache> _cache;
    bool _isKept = false;
    std::string _bytes;
    std::shared_ptr<AssetBundle> _bundle;
};

}
