/*
 * Turns a request chain into an engine request, and the answer into the type that the caller asked
 * for, with one awaiter for each kind of result. StartOperation resolves address and headers,
 * attaches a body or a download handler and sends; Map later reads the finished operation. Bytes
 * and textures may pass through the disk cache, while bundles go through a queue that can add a
 * manifest step.
 */
#include "http/awaiters.h"

#include "engine/core/error.h"
#include "engine/core/json.h"
#include "engine/web/asset_bundle.h"
#include "engine/web/bundle_cache.h"
#include "engine/web/texture_download.h"
#include "engine/web/web_request.h"
#include "http/native_cache.h"
#include "http/request_extensions.h"
#include "http/request_types.h"

using namespace Engine;

namespace Webbo {

namespace {

WebRequestPtr MakeRequest(const IRequest& chain) {
    return std::make_shared<WebRequest>(ResolveVerb(chain), ResolveUrl(chain));
}

// Null when the answer was of another kind.
template <class Handler>
Handler* HandlerOf(const IAsyncOperation* operation) {
    // No operation, a result that isn't a request and a handler of another type all end as null,
    // so callers have a single case to check.
    const auto request = UnsafeResult<WebRequestPtr>(operation);
    return request ? dynamic_cast<Handler*>(request->Handler()) : nullptr;
}

}

// --- bytes, texts, JSON, codes, headers

HostWebRequestAwaiter::HostWebRequestAwaiter(RequestPtr chain, const ResultType& type)
    : BaseHostAwaiter(std::move(chain), type),
      _headers(ResolveHeaders(Chain())),
      _body(ResolveBody(Chain())),
      _isResponseCodeOnly(FetchHeader<bool>(_headers, InternalHeaders::ResponseCodeOnly)) {}

OperationPtr HostWebRequestAwaiter::StartOperation(const IRequest& chain) {
    const WebRequestPtr request = MakeRequest(chain);
    if (!_body.empty()) request->SetBody(_body);
    return SendCached(request, _headers);
}

Any HostWebRequestAwaiter::Map(const IRequest& chain, const IAsyncOperation& operation) {
    const auto request = SafeResult<WebRequestPtr>(operation);
    // Answered before any mapper is looked up, so the code goes out as it is, whatever type was
    // asked for.
    if (_isResponseCodeOnly) return Box(request->Code());
    // Without data the mapper gets the response headers in place of bytes, so it has to cope with
    // either.
    const Any result = request->Data().empty() ? Box(request->ResponseHeaders()) : Box(request->TakeData());
    return ResolveResultMapper(chain, Context()).FromResult(result, Type());
}

// --- textures

OperationPtr HostWebRequestTextureAwaiter::StartOperation(const IRequest& chain) {
    const HeaderList headers = ResolveHeaders(chain);
    const WebRequestPtr request = MakeRequest(chain);
    // Has to be attached before the request is sent. Map finds the download again by the type of
    // this handler.
    request->SetHandler(
        std::make_shared<TextureDownload>(FetchHeader<bool>(headers, InternalHeaders::TextureReadable)));
    return SendCached(request, headers);
}

Any HostWebRequestTextureAwaiter::Map(const IRequest& chain, const IAsyncOperation& operation) {
    const auto* const download = HandlerOf<TextureDownload>(&operation);
    if (!download) return {};
    // A Picture is given the pixels; any other type gets the download's texture result.
    return *Type().Type == typeid(Picture) ? Box(download->Pixels()) : Box(download->Result());
}

// --- files

OperationPtr HostWebRequestFileAwaiter::StartOperation(const IRequest& chain) {
    throw NotImplementedException("Nothing downloads into files yet.");
}

Any HostWebRequestFileAwaiter::Map(const IRequest& chain, const IAsyncOperation& operation) {
    throw NotImplementedException("Nothing downloads into files yet.");
}

// --- bundles

OperationPtr HostWebRequestAssetBundleAwaiter::StartOperation(const IRequest& chain) {
    const HeaderList headers = ResolveHeaders(chain);
    // Kept in the member as well, because Map runs later and has to give the pool the same
    // address.
    const std::string url = _currentBundleUrl = ResolveUrl(chain);
    const auto checksum = FetchHeader<std::uint32_t>(headers, InternalHeaders::AssetBundleCrc);
    const auto hash = FetchHeader<Hash128>(headers, InternalHeaders::AssetBundleHash);
    auto version = FetchHeader<std::uint32_t>(headers, InternalHeaders::AssetBundleVersion);
    // A version in the headers wins; 0 counts as none and falls back to that of the native cache,
    // if there is one.
    if (version == 0 && Context().NativeCache) version = Context().NativeCache->Version();

    // Which edition the engine's cache is asked for; without one it isn't asked.
    std::string edition;
    // A hash goes before a version. High 1 and Low 2 give "hash 1 2". Without a hash, version 3
    // gives "version 3" if the native cache is enabled by header, and otherwise the edition stays
    // empty.
    if (hash != Hash128())
        edition = "hash " + std::to_string(hash.High) + " " + std::to_string(hash.Low);
    else if (version != 0 && FetchHeader<bool>(headers, InternalHeaders::NativeCacheEnabled))
        edition = "version " + std::to_string(version);

    const WebRequestPtr request = MakeRequest(chain);
    request->SetHandler(std::make_shared<BundleDownload>(url, checksum, edition));
    std::deque<AsyncOperationQueue::Factory> steps = {[=, this](const OperationPtr&) {
        // The first step runs while the queue is being built. The pool is asked to release this
        // address before the new transfer starts; the matching Retain follows in MapAssetBundle,
        // once the bundle is there.
        AssetBundlePool::Instance().Release(url, false, Context());
        return Send(request, headers);
    }};
    if (FetchHeader<bool>(headers, InternalHeaders::AssetBundleLoadManifest))
        steps.push_back([=, this](const OperationPtr& sent) -> OperationPtr {
            const auto bundle = MapAssetBundle(url, sent.get());
            // Handing on the sent operation keeps its request as the queue's result, so that
            // GetResult can still raise the transfer's error.
            if (!bundle) return sent;
            const auto asset = bundle->Load("assetbundlemanifest");
            // A bundle without a manifest asset ends with an empty result, which Map turns into a
            // null manifest.
            if (!asset) return std::make_shared<CompleteAsyncOperation>();
            return std::make_shared<CompleteAsyncOperation>(
                Box(FromJson<std::shared_ptr<const BundleManifest>>(asset->Bytes)));
        });
    return std::make_shared<AsyncOperationQueue>(std::move(steps));
}

Any HostWebRequestAssetBundleAwaiter::Map(const IRequest& chain, const IAsyncOperation& operation) {
    if (*Type().Type == typeid(std::shared_ptr<AssetBundle>)) return Box(MapAssetBundle(_currentBundleUrl, &operation));
    using ManifestPtr = std::shared_ptr<const BundleManifest>;
    // The manifest step has put the manifest in place of the request, so it is read straight from
    // the operation. A type that is neither bundle nor manifest gives an empty result.
    return *Type().Type == typeid(ManifestPtr) ? Box(UnsafeResult<ManifestPtr>(&operation)) : Any();
}

// Serves both the manifest step and Map. It gives null when the operation holds no request, the
// handler is of another kind or no bundle was loaded; the pool is told to retain only a bundle
// that was found.
std::shared_ptr<AssetBundle> HostWebRequestAssetBundleAwaiter::MapAssetBundle(const std::string& url,
                                                                              const IAsyncOperation* operation) const {
    const auto* const download = HandlerOf<BundleDownload>(operation);
    if (!download || !download->Bundle()) return nullptr;
    AssetBundlePool::Instance().Retain(url, download->Bundle()->Name(), Context());
    return download->Bundle();
}

// --- results that are there already

Any CompleteAwaiter::GetResult() {
    // The chain itself carries the result, as an internal header that is looked up when the result
    // is asked for.
    return FindHeader(ResolveHeaders(*_chain), InternalHeaders::CompletedResult);
}

}
