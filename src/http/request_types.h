#pragma once

#include <cstdint>
#include <string>

#include "http/request.h"

// The innermost links: what is asked for, and where.
namespace Webbo {

template <class Self>
class RequestType : public BaseRequest, public Fluent {
public:
    std::string Url() const override { return _url; }
    std::string Body() const override { return _body; }
    RequestPtr Share() const override { return std::make_shared<const Self>(static_cast<const Self&>(*this)); }

protected:
    explicit RequestType(std::string url, std::string body = {})
        : BaseRequest(nullptr), _url(std::move(url)), _body(std::move(body)) {}
    // "Accept", and "Content-Type" when there is a body.
    HeaderList ContentHeaders(const std::string& type) const {
        HeaderList headers = {{"Accept", type}};
        if (!_body.empty()) headers.emplace_back("Content-Type", type);
        return headers;
    }

private:
    std::string _url;
    std::string _body;
};

// Turns a value into bytes with the mapper that the current context has for the kind of request.
std::string MapBody(std::string_view kind, const ResultType& type, const void* value);

class Bytes final : public RequestType<Bytes> {
public:
    explicit Bytes(std::string url, std::string body = {}) : RequestType(std::move(url), std::move(body)) {}
    std::string_view Kind() const override { return "Bytes"; }
    HeaderList Headers() const override { return ContentHeaders("application/octet-stream"); }
};

class Text final : public RequestType<Text> {
public:
    explicit Text(std::string url) : RequestType(std::move(url)) {}
    Text(std::string url, const std::string& body);
    std::string_view Kind() const override { return "Text"; }
    HeaderList Headers() const override { return ContentHeaders("text/plain;charset=UTF-8"); }
};

// A text as the body is taken for JSON as it is; everything else is written by the context's mapper.
template <class T = std::string>
class Json final : public RequestType<Json<T>> {
public:
    explicit Json(std::string url) : RequestType<Json>(std::move(url)) {}
    Json(std::string url, const T& body) : RequestType<Json>(std::move(url), BodyOf(body)) {}
    std::string_view Kind() const override { return "Json"; }
    HeaderList Headers() const override { return this->ContentHeaders("application/json;charset=UTF-8"); }

private:
    static std::string BodyOf(const T& body) {
        if constexpr (std::same_as<T, std::string>)
            return body;
        else
            return MapBody("Json", ResultTypeOf<T>(), &body);
    }
};

// Straight into a file. Nothing carries these requests out yet: awaiting one raises a not-implemented error.
class File final : public RequestType<File> {
public:
    File(std::string url, std::string path, bool isAppend = false, bool isRemoveOnAbort = false)
        : RequestType(std::move(url)), _path(std::move(path)), _isAppend(isAppend), _isRemoveOnAbort(isRemoveOnAbort) {}
    std::string_view Kind() const override { return "File"; }
    HeaderList Headers() const override;

private:
    std::string _path;
    bool _isAppend;
    bool _isRemoveOnAbort;
};

// Awaited as std::shared_ptr<Engine::Texture>; a readable one as Engine::Picture too.
class Texture final : public RequestType<Texture> {
public:
    explicit Texture(std::string url, bool isReadable = false) : RequestType(std::move(url)), _isReadable(isReadable) {}
    std::string_view Kind() const override { return "Texture"; }
    HeaderList Headers() const override;

private:
    bool _isReadable;
};

struct Hash128 {
    std::uint64_t High = 0;
    std::uint64_t Low = 0;
    bool operator==(const Hash128&) const = default;
};

// Awaited as std::shared_ptr<Engine::AssetBundle>. A version or a hash names the edition that the bundle cache keeps.
class Bundle final : public RequestType<Bundle> {
public:
    explicit Bundle(std::string url, std::uint32_t checksum = 0) : Bundle(std::move(url), 0u, checksum) {}
    Bundle(std::string url, std::uint32_t version, std::uint32_t checksum)
        : RequestType(std::move(url)), _version(version), _checksum(checksum) {}
    Bundle(std::string url, Hash128 hash, std::uint32_t checksum = 0)
        : RequestType(std::move(url)), _hash(hash), _checksum(checksum) {}
    std::string_view Kind() const override { return "Bundle"; }
    HeaderList Headers() const override;

private:
    Hash128 _hash;
    std::uint32_t _version = 0;
    std::uint32_t _checksum;
};

// Awaited as std::shared_ptr<const Engine::BundleManifest>.
class Manifest final : public RequestType<Manifest> {
public:
    explicit Manifest(std::string url) : RequestType(std::move(url)) {}
    std::string_view Kind() const override { return "Manifest"; }
    HeaderList Headers() const override;
};

// Something of the game itself. Nothing can look there yet: making one raises a not-implemented error.
class Resource final : public BaseRequest {
public:
    Resource(RequestPtr next, const std::string& path) : BaseRequest(std::move(next)) {
        throw Engine::NotImplementedException("will be implemented in future releases");
    }
    std::string_view Kind() const override { return "Resource"; }
};

// Needs no transfer: gives what it was made with.
template <class T>
class Complete final : public RequestType<Complete<T>> {
public:
    Complete() : RequestType<Complete>("") {}
    explicit Complete(T result) : RequestType<Complete>(""), _result(Box(std::move(result))) {}
    std::string_view Kind() const override { return "Complete"; }
    HeaderList Headers() const override { return {{"X-Webbo-Completed-Result", _result}}; }

private:
    Engine::Any _result;
};

}
