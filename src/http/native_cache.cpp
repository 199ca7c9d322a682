/*
 * Sets up and clears the folder for downloaded bundles, and remembers which bundle name belongs to
 * which address. Folder work runs on a worker; its OnFinished callback then touches the
 * BundleCache and calls onComplete, whether or not the work failed. AssetBundlePool is separate:
 * Retain notes a name, and Release uses it once to find and unload the bundle.
 */
#include "http/native_cache.h"

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "engine/core/worker.h"
#include "engine/web/asset_bundle.h"
#include "engine/web/bundle_cache.h"
#include "http/context.h"

using namespace Engine;

namespace Webbo {

// The worker gets a copy of the path, but the callback uses this object, which must therefore
// outlive the task; onComplete must not be empty.
void NativeCache::Initialize(std::function<void()> onComplete) {
    const Task<> task = Workers::Run([path = _args.Path] { std::filesystem::create_directories(path); });
    task.OnFinished([this, onComplete = std::move(onComplete)](const Task<>& task) {
        _current = BundleCache::Of(_args.Path);
        _current->SetMaximumSize(_args.MaxSize);
        // Validity decides here, not the task's failure, which only adds a reason to the warning.
        if (_current->IsValid()) {
            BundleCache::SetCurrent(_current);
        } else {
            const std::string reason = task.Failure() ? ": " + Describe(task.Failure()).Message : "";
            Log::Warning("[Webbo]: cache " + _args.Path.string() + " is not valid" + reason);
        }
        onComplete();
    });
}

void NativeCache::Delete(std::function<void()> onComplete) {
    const Task<> task = Workers::Run([path = _args.Path] { std::filesystem::remove_all(path); });
    task.OnFinished([this, onComplete = std::move(onComplete)](const Task<>& task) {
        if (task.Failure())
            Log::Warning("[Webbo]: The bundle cache can't be deleted: " + Describe(task.Failure()).Message);
        if (_current) _current->Clear();
        onComplete();
    });
}

void NativeCache::Dispose() {
    if (_current) BundleCache::Remove(_current);
    // Makes a second call do nothing.
    _current = nullptr;
}

AssetBundlePool& AssetBundlePool::Instance() {
    static AssetBundlePool pool;
    return pool;
}

void AssetBundlePool::Retain(const std::string& url, const std::string& bundleName, const Context& context) {
    if (context.Logger) context.Logger->Log("AssetBundlePool [Retain]: " + bundleName + " -> " + url);
    _names[url] = bundleName;
}

void AssetBundlePool::Release(const std::string& url, bool withLoadedObjects, const Context& context) {
    // Extracting forgets the name even if no loaded bundle matches, so a second Release finds
    // nothing.
    const auto known = _names.extract(url);
    const std::string name = known ? known.mapped() : "";
    if (name.empty()) {
        if (context.Logger) context.Logger->Log("AssetBundlePool [Release]: " + name + " -> no bundle found");
        return;
    }
    for (const std::shared_ptr<AssetBundle>& each : AssetBundle::AllLoaded()) {
        if (each->Name() != name) continue;
        if (context.Logger) context.Logger->Log("AssetBundlePool [Release/Unsafe]: " + name + " -> " + url);
        // This copy keeps the bundle alive through Unload, and returning right after means the
        // loop never goes on over a changed list.
        const std::shared_ptr<AssetBundle> bundle = each;
        UnloadUnsafe(bundle.get(), withLoadedObjects);
        return;
    }
}

bool UnloadUnsafe(AssetBundle* bundle, bool withLoadedObjects) {
    if (!bundle || !bundle->IsLoaded()) return false;
    bundle->Unload(withLoadedObjects);
    return true;
}

}
