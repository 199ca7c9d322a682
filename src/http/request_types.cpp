/*
 * Gives request types their headers and makes the innermost link of header-only requests. Settings
 * such as a file path or a bundle version travel as internal headers, to be found again by name in
 * the chain. Head, Length and ContentType build the same HEAD request and differ only in kind, by
 * which the context is asked for a mapper.
 */
#include "http/request_types.h"

#include "http/internal_headers.h"

namespace Webbo {

// The body is mapped at construction, so a context with a "Text" mapper must be set by then, or
// this raises.
Text::Text(std::string url, const std::string& body)
    : RequestType(std::move(url), MapBody("Text", ResultTypeOf<std::string>(), &body)) {}

HeaderList File::Headers() const {
    return {{InternalHeaders::FilePath, _path},
            {InternalHeaders::FileAppend, _isAppend},
            {InternalHeaders::FileRemoveOnAbort, _isRemoveOnAbort}};
}

HeaderList Texture::Headers() const {
    return {{InternalHeaders::TextureReadable, _isReadable}};
}

HeaderList Bundle::Headers() const {
    HeaderList headers = {{"Accept", "application/octet-stream"}};
    // Zero means not given: the header is left out, and a lookup gets its fallback.
    if (_checksum != 0) headers.emplace_back(InternalHeaders::AssetBundleCrc, std::int64_t(_checksum));
    if (_version != 0) headers.emplace_back(InternalHeaders::AssetBundleVersion, std::int64_t(_version));
    if (_hash != Hash128()) headers.emplace_back(InternalHeaders::AssetBundleHash, Box(_hash));
    return headers;
}

HeaderList Manifest::Headers() const {
    return {{InternalHeaders::AssetBundleLoadManifest, true}};
}

namespace {

class HeadLink final : public BaseRequest {
public:
    // The kind is only a view, so its text must outlive the link; the literals used below do.
    HeadLink(std::string_view kind, std::string url) : BaseRequest(nullptr), _kind(kind), _url(std::move(url)) {}
    std::string_view Kind() const override { return _kind; }
    // As the innermost verb, this one stays even if Get or Post is put around the link.
    std::string Verb() const override { return "HEAD"; }
    std::string Url() const override { return _url; }

private:
    const std::string_view _kind;
    const std::string _url;
};

}

Head::Head(std::string url) : Awaitable(std::make_shared<HeadLink>("Head", std::move(url))) {}
Length::Length(std::string url) : Awaitable(std::make_shared<HeadLink>("Length", std::move(url))) {}
ContentType::ContentType(std::string url) : Awaitable(std::make_shared<HeadLink>("ContentType", std::move(url))) {}

}
