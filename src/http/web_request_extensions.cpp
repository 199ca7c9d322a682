/*
 * Turns a finished engine request into what the client reports: an exception, a short body text or
 * a line of JSON for logs. Both AsJson overloads send headers through Masked and so through
 * MaskedHeader. AsException and the request's AsJson share AsStringBody. AppendHeaders works the
 * other way and fills a request before it is sent.
 */
#include "http/web_request_extensions.h"

#include "engine/core/json.h"
#include "engine/core/text.h"
#include "engine/web/download_handler.h"
#include "http/internal_headers.h"

using namespace Engine;

namespace Webbo {

namespace {

Any Masked(const HeaderMap& headers) {
    AnyMap masked;
    for (const auto& [name, value] : headers)
        masked.emplace_back(name, MaskedHeader(name, value));
    return Any(std::move(masked));
}

// Text is passed on as it is, because ToJson would put quotes round it. A flag becomes "True" or
// "False", not JSON's lower-case form, and nothing becomes an empty value.
std::string HeaderText(const Any& value) {
    switch (value.Holds()) {
        case Any::Kind::Text:
            return value.AsText();
        case Any::Kind::Flag:
            return value.AsFlag() ? "True" : "False";
        case Any::Kind::Nothing:
            return "";
        default:
            return ToJson(value);
    }
}

}

std::string MaskedHeader(const std::string& name, const std::string& value) {
    static const char* const secrets[] = {"Authorization", "Proxy-Authorization", "Cookie", "Set-Cookie"};
    // HTTP header names are case-insensitive, so "set-cookie" has to be masked just like
    // "Set-Cookie".
    const bool isSecret =
        std::ranges::any_of(secrets, [&](const char* secret) { return EqualsIgnoreCase(name, secret); });
    return isSecret ? "***" : value;
}

// Empty unless the request reports an HTTP or a network error. The body is cut to AsStringBody's
// default of 256 letters.
std::optional<HttpException> AsException(const WebRequest& request) {
    if (!request.IsHttpError() && !request.IsNetworkError()) return {};
    return HttpException(request.Error(), request.Url(), request.Code(), request.ResponseHeaders(),
                         AsStringBody(request));
}

std::string AsStringBody(const WebRequest& request, std::size_t bodySize) {
    // After a success the handler describes what came, since the data may not be text. A failed
    // request, or one without a handler, falls through to its raw bytes.
    if (request.Handler() && request.IsSuccess()) return request.Handler()->Description();
    // Letters have up to four bytes; what lies beyond can't be among the first.
    const std::string text = EncodeUtf8(DecodeUtf8(std::string_view(request.Data()).substr(0, bodySize * 4 + 4)));
    // With bodySize 256 at most 1028 bytes are read. The four beyond 1024 leave room for a 257th
    // letter, so a longer text still differs from its first letters and gets the "...". A letter
    // split by the cut lies past the 256 that are kept.
    const std::string first = FirstLetters(text, bodySize);
    return first.size() < text.size() ? first + "..." : first;
}

// Leaves out whatever is empty, and a code of 0.
std::string AsJson(const WebRequest& request, std::size_t bodySize) {
    AnyMap json;
    if (request.Code() != 0) json.emplace_back("code", request.Code());
    if (!request.Url().empty()) json.emplace_back("url", request.Url());
    if (!request.Error().empty()) json.emplace_back("error", request.Error());
    if (!request.ResponseHeaders().empty()) json.emplace_back("headers", Masked(request.ResponseHeaders()));
    if (const std::string body = AsStringBody(request, bodySize); !body.empty()) json.emplace_back("body", body);
    return ToJson(Any(std::move(json)));
}

std::string AsJson(const HttpException& exception) {
    // Unlike for a request, the address and the code are written even when empty or 0.
    AnyMap json = {{"url", exception.Url()}, {"code", exception.Code()}};
    if (!exception.Message().empty()) json.emplace_back("message", exception.Message());
    if (!exception.Headers().empty()) json.emplace_back("headers", Masked(exception.Headers()));
    if (!exception.Body().empty()) json.emplace_back("body", exception.Body());
    return ToJson(Any(std::move(json)));
}

// Internal names are dropped before HeaderText runs, so their values are never turned into text.
void AppendHeaders(WebRequest& request, const HeaderList& headers) {
    for (const auto& [name, value] : headers)
        if (!InternalHeaders::IsInternalHeader(name)) request.SetHeader(name, HeaderText(value));
}

bool LocalOrCached(const WebRequest& request) {
    return request.Url().starts_with("file://");
}
bool Success(const WebRequest& request) {
    return request.IsSuccess();
}
// Includes 304, so a caller that treats NotModified differently has to ask for that first.
bool Redirect(const WebRequest& request) {
    return request.Code() >= 300 && request.Code() <= 399;
}
bool NotModified(const WebRequest& request) {
    return request.Code() == 304;
}

}
