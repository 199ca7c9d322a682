#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "http/async_operation.h"
#include "http/journal_disk_cache.h"

namespace Webbo {

struct DiskCacheArgs {
    std::filesystem::path Path;
    int Version = 1;  // another one empties the folder
    std::int64_t MaxSize = 64 << 20;
};

// Keeps the bodies of good answers on the disk, one for each address. All file work happens on worker threads; each
// operation is begun at once and finishes on the main thread. One that fails is logged and finishes all the same.
class DiskCache {
public:
    explicit DiskCache(DiskCacheArgs args) : _args(std::move(args)) {}
    ~DiskCache() { Dispose(); }
    DiskCache(const DiskCache&) = delete;
    DiskCache& operator=(const DiskCache&) = delete;

    // Without a usable folder the cache stays empty and takes nothing.
    void Initialize(std::function<void()> onComplete);
    // Gives the address of the file with the body, or nothing.
    OperationPtr Get(const std::string& url);
    // Gives the same request.
    OperationPtr Put(const WebRequestPtr& request);
    // Keeps everybody else from changing or removing the body: gives a std::shared_ptr<Editor>, or nothing.
    OperationPtr Lock(const std::string& url);
    OperationPtr Unlock(std::shared_ptr<Editor> editor);
    // With its folder; afterwards it is closed.
    void Delete(std::function<void()> onComplete);
    void Dispose();

    const DiskCacheArgs& Args() const { return _args; }

private:
    const DiskCacheArgs _args;
    std::shared_ptr<JournalDiskCache> _files;
};

}
