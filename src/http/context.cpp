#include "http/context.h"

#include "engine/core/log.h"
#include "http/disk_cache.h"
#include "http/memory_cache.h"
#include "http/native_cache.h"

using namespace Engine;

namespace Webbo {

namespace {
std::shared_ptr<const Context>& Current() {
    static std::shared_ptr<const Context> context;
    return context;
}
}

void HostDefaultLogger::Log(std::string_view message) {
    Engine::Log::Debug(_prefix + " " + std::string(message));
}

std::shared_ptr<const Context> Context::Instance() {
    return Current();
}

std::shared_ptr<const Context> Context::Instantiate(std::shared_ptr<const Context> context) {
    return Current() = std::move(context);
}

Context::Context(std::shared_ptr<ILogger> logger, std::shared_ptr<Webbo::MemoryCache> memoryCache,
                 std::shared_ptr<Webbo::DiskCache> diskCache, std::shared_ptr<Webbo::NativeCache> nativeCache,
                 AwaiterTable awaiters, MapperTable mappers)
    : Logger(std::move(logger)),
      MemoryCache(std::move(memoryCache)),
      DiskCache(std::move(diskCache)),
      NativeCache(std::move(nativeCache)),
      _awaiters(std::move(awaiters)),
      _mappers(std::move(mappers)) {}

const AwaiterFactory* Context::ResolveAwaiter(std::string_view kind) const {
    const auto entry = _awaiters.find(kind);
    return entry == _awaiters.end() ? nullptr : &entry->second;
}

const IMapper* Context::ResolveMapper(std::string_view kind) const {
    const auto entry = _mappers.find(kind);
    return entry == _mappers.end() ? nullptr : entry->second.get();
}

Context::Builder::Builder(const Context& context)
    : _logger(context.Logger),
      _memoryCache(context.MemoryCache),
      _diskCache(context.DiskCache),
      _nativeCache(context.NativeCache),
      _awaiters(context._awaiters),
      _mappers(context._mappers) {}

Context::Builder& Context::Builder::WithLogger(std::shared_ptr<ILogger> logger) {
    _logger = std::move(logger);
    return *this;
}
Context::Builder& Context::Builder::WithMemoryCache(std::shared_ptr<Webbo::MemoryCache> cache) {
    _memoryCache = std::move(cache);
    return *this;
}
Context::Builder& Context::Builder::WithDiskCache(std::shared_ptr<Webbo::DiskCache> cache) {
    _diskCache = std::move(cache);
    return *this;
}
Context::Builder& Context::Builder::WithNativeCache(std::shared_ptr<Webbo::NativeCache> cache) {
    _nativeCache = std::move(cache);
    return *this;
}
Context::Builder& Context::Builder::WithAwaiter(const std::string& kind, AwaiterFactory factory) {
    _awaiters[kind] = std::move(factory);
    return *this;
}
Context::Builder& Context::Builder::WithMapper(const std::string& kind, MapperPtr mapper) {
    _mappers[kind] = std::move(mapper);
    return *this;
}

std::shared_ptr<const Context> Context::Builder::Build() const {
    return std::make_shared<const Context>(_logger, _memoryCache, _diskCache, _nativeCache, _awaiters, _mappers);
}

std::shared_ptr<const Context> Context::Builder::Instantiate() const {
    return Context::Instantiate(Build());
}

void Context::Builder::Destroy() {
    if (_diskCache) _diskCache->Dispose();
    if (_nativeCache) _nativeCache->Dispose();
    _memoryCache = nullptr;
    _diskCache = nullptr;
    _nativeCache = nullptr;
    Context::Instantiate(nullptr);
}

}
