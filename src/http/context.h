#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "http/as.h"
#include "http/logger.h"
#include "http/mappers.h"

namespace Webbo {

class MemoryCache;
class DiskCache;
class NativeCache;

using AwaiterFactory = std::function<AwaiterPtr(RequestPtr chain, const ResultType& type)>;

// What all requests share: the logger, the caches, and who carries out and maps which kind of request. One context is
// current at a time. Main thread only.
class Context {
public:
    class Builder;
    using AwaiterTable = std::map<std::string, AwaiterFactory, std::less<>>;
    using MapperTable = std::map<std::string, MapperPtr, std::less<>>;

    static std::shared_ptr<const Context> Instance();  // null before there is one
    static std::shared_ptr<const Context> Instantiate(std::shared_ptr<const Context> context);

    // Prepares the caches under the player's folder and makes a context with all kinds of requests the current one.
    // The sizes are 32 results in memory, 64 MiB of answers and 128 MiB of bundles, each times the multiplier. A cache
    // that can't be prepared is logged and left out: its requests go to the network.
    static void InitializeDefault(int version, std::function<void()> onContextReady,
                                  std::function<void(Builder&)> onBeforeInstantiate = {}, int inflateMultiplier = 1);
    static std::filesystem::path DiskCachePath();
    static std::filesystem::path NativeCachePath();
    // Deletes both folders.
    static void ClearDefault();

    Context(std::shared_ptr<ILogger> logger, std::shared_ptr<MemoryCache> memoryCache,
            std::shared_ptr<DiskCache> diskCache, std::shared_ptr<NativeCache> nativeCache, AwaiterTable awaiters,
            MapperTable mappers);

    const std::shared_ptr<ILogger> Logger;
    const std::shared_ptr<Webbo::MemoryCache> MemoryCache;
    const std::shared_ptr<Webbo::DiskCache> DiskCache;
    const std::shared_ptr<Webbo::NativeCache> NativeCache;

    // Null for a kind without an entry.
    const AwaiterFactory* ResolveAwaiter(std::string_view kind) const;
    const IMapper* ResolveMapper(std::string_view kind) const;

private:
    friend Builder;
    const AwaiterTable _awaiters;
    const MapperTable _mappers;
};

class Context::Builder {
public:
    Builder() = default;
    explicit Builder(const Context& context);

    Builder& WithLogger(std::shared_ptr<ILogger> logger);
    Builder& WithMemoryCache(std::shared_ptr<Webbo::MemoryCache> cache);
    Builder& WithDiskCache(std::shared_ptr<Webbo::DiskCache> cache);
    Builder& WithNativeCache(std::shared_ptr<Webbo::NativeCache> cache);
    Builder& WithAwaiter(const std::string& kind, AwaiterFactory factory);
    Builder& WithMapper(const std::string& kind, MapperPtr mapper);

    std::shared_ptr<const Context> Build() const;
    std::shared_ptr<const Context> Instantiate() const;
    // Lets go of the caches; afterwards there is no current context.
    void Destroy();

private:
    std::shared_ptr<ILogger> _logger;
    std::shared_ptr<Webbo::MemoryCache> _memoryCache;
    std::shared_ptr<Webbo::DiskCache> _diskCache;
    std::shared_ptr<Webbo::NativeCache> _nativeCache;
    AwaiterTable _awaiters;
    MapperTable _mappers;
};

}
