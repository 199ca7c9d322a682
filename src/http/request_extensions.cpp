/*
 * Reads a chain from the outermost link to the innermost and works out the verb, address, body,
 * headers, mapper and awaiter for one transfer. For verb, address and body the last non-empty
 * answer wins, so the innermost link decides; for header lookups, result mappers and awaiters the
 * first match wins, so the outermost does. Nothing is stored between calls: each lookup walks the
 * chain again. MapBody and MakeAwaiter take the current Context, so one must be set before a body
 * is made or a chain is awaited.
 */
#include "http/request_extensions.h"

#include "engine/core/error.h"
#include "engine/core/json.h"
#include "engine/core/text.h"
#include "engine/web/folders.h"
#include "http/request_types.h"
#include "http/web_request_extensions.h"

using namespace Engine;

namespace Webbo {

namespace {

// The plain reference keeps nothing alive, so the context must stay set while a caller uses it.
const Context& Current() {
    const auto context = Context::Instance();
    if (!context)
        throw InvalidOperationException("request context is not set, instantiate default context before usage");
    return *context;
}

std::shared_ptr<Callback<>> FetchHook(const IRequest& request) {
    return FindHeader(ResolveHeaders(request), InternalHeaders::HookObject).AsObject<Callback<>>();
}

}

// The pointers belong to the chain and are valid only while the request lives.
std::vector<const IRequest*> LeftToRight(const IRequest& request) {
    std::vector<const IRequest*> links;
    for (const IRequest* link = &request; link; link = link->Next().get())
        links.push_back(link);
    return links;
}

std::string ResolveVerb(const IRequest& request) {
    std::string verb;
    // Links saying "PUT", "GET" and "" give "GET": an inner verb replaces an outer one, and an
    // empty answer changes nothing.
    for (const IRequest* link : LeftToRight(request))
        if (std::string own = link->Verb(); !own.empty()) verb = std::move(own);
    if (verb.empty()) throw InvalidOperationException("[resolve verb]: the request has no verb");
    return verb;
}

std::string ResolveUrl(const IRequest& request) {
    std::string url;
    for (const IRequest* link : LeftToRight(request))
        if (std::string own = link->Url(); !own.empty()) url = std::move(own);
    if (url.empty()) throw InvalidOperationException("[resolve url]: the request has no address");
    return Folders::ResolveAddress(url);
}

std::string ResolveBody(const IRequest& request) {
    std::string body;
    for (const IRequest* link : LeftToRight(request))
        if (std::string own = link->Body(); !own.empty()) body = std::move(own);
    return body;
}

// A link that doesn't override Headers() repeats those of its next link: two such links around one
// with a single header give three copies.
HeaderList ResolveHeaders(const IRequest& request) {
    HeaderList headers;
    for (const IRequest* link : LeftToRight(request))
        std::ranges::move(link->Headers(), std::back_inserter(headers));
    return headers;
}

Any FindHeader(const HeaderList& headers, std::string_view name) {
    for (const auto& [key, value] : headers)
        if (key == name) return value;
    return {};
}

bool IsMemoryCacheEnabled(const IRequest& request) {
    return FetchHeader<bool>(ResolveHeaders(request), InternalHeaders::MemoryCacheEnabled);
}

// Gives 0 when no link sets an age.
int FetchCacheItemMaxAge(const IRequest& request) {
    return FetchHeader<int>(ResolveHeaders(request), InternalHeaders::CacheItemMaxAge);
}

CancellationToken FetchCancelToken(const IRequest& request) {
    return FetchHeader<CancellationToken>(ResolveHeaders(request), InternalHeaders::CancelToken);
}

std::shared_ptr<Condition> FetchConditionObject(const IRequest& request) {
    return FindHeader(ResolveHeaders(request), InternalHeaders::ConditionObject).AsObject<Condition>();
}

void CallOnBeforeRequestSent(const IRequest& request, WebRequest& webRequest) {
    const auto hook = FetchHook(request);
    if (hook && hook->OnBeforeRequestSent) hook->OnBeforeRequestSent(webRequest);
}

void CallOnResponseReceived(const IRequest& request, WebRequest& webRequest) {
    const auto hook = FetchHook(request);
    if (hook && hook->OnResponseReceived) hook->OnResponseReceived(webRequest);
}

// Raises like ResolveVerb and ResolveUrl when the chain has no verb or address.
std::string AsJson(const IRequest& request, std::size_t bodySize) {
    AnyList kinds;
    for (const IRequest* link : LeftToRight(request))
        kinds.emplace_back(std::string(link->Kind()));
    AnyMap json = {{"verb", ResolveVerb(request)}, {"url", ResolveUrl(request)}, {"request", Any(std::move(kinds))}};
    // The cut counts bytes and can fall inside a UTF-8 character; the piece is decoded and encoded
    // again before it is shown. With a limit of 256, a body of 300 bytes ends in "...", while one
    // of exactly 256 doesn't.
    if (const std::string body = ResolveBody(request); !body.empty())
        json.emplace_back("body",
                          EncodeUtf8(DecodeUtf8(body.substr(0, bodySize))) + (body.size() > bodySize ? "..." : ""));
    AnyMap headers;
    for (const auto& [name, value] : ResolveHeaders(request)) {
        const Any shown = value.Holds() == Any::Kind::Object ? Any("(object)")
                          : value.Holds() == Any::Kind::Text ? Any(MaskedHeader(name, value.AsText()))
                                                             : value;
        // A repeated name keeps its first place but shows its last value.
        const auto earlier = std::ranges::find(headers, name, &std::pair<std::string, Any>::first);
        if (earlier != headers.end())
            earlier->second = shown;
        else
            headers.emplace_back(name, shown);
    }
    if (!headers.empty()) json.emplace_back("headers", Any(std::move(headers)));
    return ToJson(Any(std::move(json)));
}

AwaiterPtr ResolveAwaiter(const RequestPtr& request, const ResultType& type, const Context& context) {
    // The factory gets the whole chain, not just the link that matched, so settings on outer links
    // still reach the awaiter.
    for (const IRequest* link : LeftToRight(*request))
        if (const AwaiterFactory* factory = context.ResolveAwaiter(link->Kind())) return (*factory)(request, type);
    throw InvalidOperationException("[resolve awaiter]: awaiter not found");
}

const IMapper& ResolveBodyMapper(std::string_view kind, const Context& context) {
    if (const IMapper* mapper = context.ResolveMapper(kind)) return *mapper;
    throw InvalidOperationException("[resolve body mapper]: mapper of not found");
}

// With Get around Json, a mapper for "Get" is tried first, and the one for "Json" only if there is
// none.
const IMapper& ResolveResultMapper(const IRequest& request, const Context& context) {
    for (const IRequest* link : LeftToRight(request))
        if (const IMapper* mapper = context.ResolveMapper(link->Kind())) return *mapper;
    throw InvalidOperationException("[resolve result mapper]: result of not found");
}

std::string MapBody(std::string_view kind, const ResultType& type, const void* value) {
    // A null pointer inside the value counts as no value, so Utf8JsonUtilityMapper returns an
    // empty body for it instead of writing JSON.
    const bool isMissing = type.Json && type.Json->Kind == ValueKind::Pointer && !type.Json->Get(value);
    return ResolveBodyMapper(kind, Current()).AsBody(type, isMissing ? nullptr : value);
}

AwaiterPtr MakeAwaiter(const RequestPtr& chain, const ResultType& type) {
    return ResolveAwaiter(chain, type, Current());
}

}
