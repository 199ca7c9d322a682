/*
 * Keeps downloaded bundles as files in a folder and turns a download into a loaded bundle.
 * BundleCache names each file by a hash of its key, renews its time on reading and, after a write,
 * deletes those unused for longest while the total is too large. A BundleDownload looks for a kept
 * copy in Find, checks the bytes and keeps them in Decode, and loads them as an AssetBundle in
 * Finish.
 */
#include "engine/web/bundle_cache.h"

#include <unistd.h>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/web/asset_bundle.h"

namespace Engine {

namespace {

struct Registry {
    std::vector<std::shared_ptr<BundleCache>> Caches;
    std::shared_ptr<BundleCache> Current;

    static Registry& Instance() {
        static Registry registry;
        return registry;
    }
};

const std::string ending = ".bundle";

}

// One object for each folder lets all who ask for it share one lock. Paths are compared as they
// are written.
std::shared_ptr<BundleCache> BundleCache::Of(const std::filesystem::path& folder) {
    auto& caches = Registry::Instance().Caches;
    for (const auto& cache : caches)
        if (cache->_folder == folder) return cache;
    return caches.emplace_back(std::make_shared<BundleCache>(folder));
}

void BundleCache::Remove(const std::shared_ptr<BundleCache>& cache) {
    Registry& registry = Registry::Instance();
    if (registry.Current == cache) registry.Current = nullptr;
    std::erase(registry.Caches, cache);
}

std::shared_ptr<BundleCache> BundleCache::Current() {
    return Registry::Instance().Current;
}

void BundleCache::SetCurrent(std::shared_ptr<BundleCache> cache) {
    Registry::Instance().Current = std::move(cache);
}

bool BundleCache::IsValid() const {
    std::error_code error;
    return std::filesystem::is_directory(_folder, error) && ::access(_folder.c_str(), R_OK | W_OK | X_OK) == 0;
}

void BundleCache::Clear() {
    const std::lock_guard lock(_guard);
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(_folder, error))
        if (entry.path().extension() == ending) std::filesystem::remove(entry.path(), error);
}

std::filesystem::path BundleCache::FileOf(std::string_view key) const {
    return _folder / (Sha256(key) + ending);
}

std::optional<std::string> BundleCache::Read(std::string_view key) {
    const std::lock_guard lock(_guard);
    const std::filesystem::path file = FileOf(key);
    std::error_code error;
    // The time of a file tells when it was last used.
    std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now(), error);
    // Setting the time fails when there is no such file, so this is also the test for a miss.
    if (error) return {};
    return ReadFile(file);
}

void BundleCache::Write(std::string_view key, std::string_view bytes) {
    const std::lock_guard lock(_guard);
    const std::filesystem::path file = FileOf(key);
    ReplaceFile(file, bytes);
    Trim(file);
}

// The caller holds the lock. The newest file counts towards the size but isn't deleted, so a
// single bundle above the maximum stays. With a maximum of 100 and files of 50 (oldest), 40 and 30
// (newest), the sum is 120; the first goes, 70 remain and the loop ends.
void BundleCache::Trim(const std::filesystem::path& newest) {
    struct Entry {
        // Stands first because entries are compared member by member: sorting puts the longest
        // unused file in front.
        std::filesystem::file_time_type UsedAt;
        std::int64_t Size;
        std::filesystem::path Path;
        auto operator<=>(const Entry&) const = default;
    };
    std::vector<Entry> entries;
    std::int64_t size = 0;
    for (const auto& entry : std::filesystem::directory_iterator(_folder)) {
        if (entry.path().extension() != ending) continue;
        size += std::int64_t(entry.file_size());
        if (entry.path() != newest)
            entries.push_back({entry.last_write_time(), std::int64_t(entry.file_size()), entry.path()});
    }
    std::ranges::sort(entries);
    for (const Entry& entry : entries) {
        if (size <= _maximumSize) return;
        std::filesystem::remove(entry.Path);
        size -= entry.Size;
    }
}

// The cache is settled here, so a later SetCurrent doesn't change it; without an edition nothing
// is looked up or kept.
BundleDownload::BundleDownload(std::string url, std::uint32_t checksum, std::string edition)
    : _url(std::move(url)),
      _checksum(checksum),
      _edition(std::move(edition)),
      _cache(_edition.empty() ? nullptr : BundleCache::Current()) {}

std::optional<std::string> BundleDownload::Find() {
    if (!_cache) return {};
    try {
        std::optional<std::string> bytes = _cache->Read(_edition + " " + _url);
        if (bytes) AssetBundle::CheckArchive(*bytes, _checksum);
        // Not reached when the check throws, so that Decode can write fresh bytes over a copy that
        // failed.
        _isKept = bytes.has_value();
        return bytes;
    } catch (const Error& error) {
        Log::Warning("[Web]: The kept bundle is of no use: " + error.Message());
        return {};
    }
}

void BundleDownload::Decode(std::string& bytes) {
    AssetBundle::CheckArchive(bytes, _checksum);
    // Takes the bytes and leaves the caller an empty string; if the check above throws, the caller
    // still has them.
    _bytes = std::exchange(bytes, {});
    if (!_cache || _isKept) return;
    try {
        _cache->Write(_edition + " " + _url, _bytes);
    } catch (const std::exception& error) {
        Log::Warning(std::string("[Web]: The bundle isn't kept: ") + error.what());
    }
}

// Enters the bundle in the list of loaded ones, so it belongs on the main thread and needs the
// bytes that Decode has stored.
void BundleDownload::Finish() {
    // "bundles/ui.zip?v=2" gives the name "ui.zip". Without a slash, rfind plus 1 wraps to 0 and
    // the whole address is the name.
    const std::string_view address = std::string_view(_url).substr(0, _url.find_first_of("?#"));
    _bundle =
        AssetBundle::LoadArchive(std::string(address.substr(address.rfind('/') + 1)), std::move(_bytes), _checksum);
}

std::string BundleDownload::Description() const {
    return _bundle ? "AssetBundle(" + _bundle->Name() + ")" : "";
}

}
