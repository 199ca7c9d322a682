#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace Engine {
class AssetBundle;
class BundleCache;
}

namespace Webbo {

class Context;

struct NativeCacheArgs {
    std::filesystem::path Path;
    std::uint32_t Version = 1;
    std::int64_t MaxSize = 128 << 20;
};

// Prepares the engine's bundle cache in a folder of its own and lets all downloads go there.
class NativeCache {
public:
    explicit NativeCache(NativeCacheArgs args) : _args(std::move(args)) {}

    // A folder that can't be used is logged; bundles then come from the network.
    void Initialize(std::function<void()> onComplete);
    void Delete(std::function<void()> onComplete);
    void Dispose();

    // The edition of bundles that name none.
    std::uint32_t Version() const { return _args.Version; }
    const NativeCacheArgs& Args() const { return _args; }

private:
    const NativeCacheArgs _args;
    std::shared_ptr<Engine::BundleCache> _current;
};

// Knows which loaded bundle came from which address, so that the next download of it can replace the old one. Main
// thread only.
class AssetBundlePool {
public:
    static AssetBundlePool& Instance();
    void Retain(const std::string& url, const std::string& bundleName, const Context& context);
    void Release(const std::string& url, bool withLoadedObjects, const Context& context);

private:
    std::map<std::string, std::string> _names;
};

// False when there was nothing to unload.
bool UnloadUnsafe(Engine::AssetBundle* bundle, bool withLoadedObjects);

}
