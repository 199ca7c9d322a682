#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/record.h"

namespace Engine {

// One file out of a bundle. Shared: it stays while somebody holds it, whatever happens to the bundle.
struct BundledAsset {
    std::string Name;
    std::string Bytes;
};

// What a set of bundles consists of: the JSON asset "assetbundlemanifest" of one of them.
struct BundleManifest {
    std::vector<std::string> Bundles;
    static void Describe(Description<BundleManifest>& type);
};

// A package of assets, a folder or a zip archive, that is known by its name while it is loaded. Main thread only.
class AssetBundle {
public:
    // An invalid operation when a bundle of that name is loaded already; a format error for a damaged archive, also
    // when a checksum (CRC-32 of the whole archive) is given and isn't its own.
    static std::shared_ptr<AssetBundle> LoadFolder(const std::filesystem::path& folder);
    static std::shared_ptr<AssetBundle> LoadArchive(std::string name, std::string archive, std::uint32_t checksum = 0);
    // The same format errors, and nothing is loaded. From any thread.
    static void CheckArchive(const std::string& archive, std::uint32_t checksum = 0);
    // In the order of loading.
    static const std::vector<std::shared_ptr<AssetBundle>>& AllLoaded();

    const std::string& Name() const { return _name; }
    bool IsLoaded() const { return _isLoaded; }
    std::vector<std::string> AssetNames() const;
    // The same object each time; null when there is none.
    std::shared_ptr<const BundledAsset> Load(std::string_view asset);
    // Forgets the bundle. What was loaded from it stays usable, unless that goes too: then its bytes are emptied.
    void Unload(bool withLoadedAssets);

    // Where the files are.
    class Source;

    AssetBundle(std::string name, std::unique_ptr<Source> source);
    ~AssetBundle();

private:
    std::string _name;
    bool _isLoaded = true;
    std::unique_ptr<Source> _source;
    std::vector<std::shared_ptr<BundledAsset>> _assets;
};

}
