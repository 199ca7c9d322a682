#include <limits>

#include "engine/web/asset_bundle.h"
#include "engine/web/folders.h"
#include "http/awaiters.h"
#include "http/context.h"
#include "http/disk_cache.h"
#include "http/memory_cache.h"
#include "http/native_cache.h"

using namespace Engine;

namespace Webbo {

namespace {

constexpr int memoryMaxSize = 32;
constexpr std::int64_t diskMaxSize = 64 << 20;
constexpr std::int64_t nativeMaxSize = 128 << 20;

// A bundle that leaves the memory is unloaded; what was loaded from it stays.
void OnEvictValue(const Any& value, bool isExpired) {
    // Everything else goes by itself, once nobody uses it any more.
    if (const auto bundle = TryUnbox<std::shared_ptr<AssetBundle>>(value)) UnloadUnsafe(bundle->get(), false);
}

void FillTables(Context::Builder& builder) {
    for (const char* kind : {"Head", "Bytes", "Json", "Text", "Length", "ContentType"})
        builder.WithAwaiter(kind, FactoryOf<HostWebRequestAwaiter>());
    for (const char* kind : {"Bundle", "Manifest", "Resource"})
        builder.WithAwaiter(kind, FactoryOf<HostWebRequestAssetBundleAwaiter>());
    builder.WithAwaiter("File", FactoryOf<HostWebRequestFileAwaiter>());
    builder.WithAwaiter("Texture", FactoryOf<HostWebRequestTextureAwaiter>());
    builder.WithAwaiter("Complete", FactoryOf<CompleteAwaiter>());

    builder.WithMapper("Head", std::make_shared<HeadersMapper>());
    builder.WithMapper("Length", std::make_shared<ContentLengthMapper>());
    builder.WithMapper("ContentType", std::make_shared<ContentTypeMapper>());
    builder.WithMapper("Bytes", std::make_shared<NopMapper>());
    builder.WithMapper("Json", std::make_shared<Utf8JsonUtilityMapper>());
    builder.WithMapper("Text", std::make_shared<Utf8TextMapper>());
}

}

std::filesystem::path Context::DiskCachePath() {
    return Folders::PersistentData() / "Webbo" / "DiskCache";
}

std::filesystem::path Context::NativeCachePath() {
    return Folders::PersistentData() / "Webbo" / "BundlesCache";
}

void Context::ClearDefault() {
    std::filesystem::remove_all(DiskCachePath());
    std::filesystem::remove_all(NativeCachePath());
}

void Context::InitializeDefault(int version, std::function<void()> onContextReady,
                                std::function<void(Builder&)> onBeforeInstantiate, int inflateMultiplier) {
    const auto diskCache =
        std::make_shared<Webbo::DiskCache>(DiskCacheArgs{DiskCachePath(), version, inflateMultiplier * diskMaxSize});
    const auto nativeCache = std::make_shared<Webbo::NativeCache>(
        NativeCacheArgs{NativeCachePath(), std::uint32_t(version), inflateMultiplier * nativeMaxSize});
    const auto memoryCache =
        std::make_shared<Webbo::MemoryCache>(inflateMultiplier * memoryMaxSize, std::numeric_limits<int>::max(),
                                             Webbo::MemoryCache::PutCollectDisabled, OnEvictValue);
    const auto instantiate = [=] {
        Builder builder;
        builder.WithLogger(std::make_shared<HostDefaultLogger>("[Webbo]"));
        builder.WithMemoryCache(memoryCache).WithDiskCache(diskCache).WithNativeCache(nativeCache);
        FillTables(builder);
        if (onBeforeInstantiate) onBeforeInstantiate(builder);
        builder.Instantiate();
        onContextReady();
    };
    diskCache->Initialize([=] { nativeCache->Initialize(instantiate); });
}

}
