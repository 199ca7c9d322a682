#pragma once

#include "engine/core/error.h"
#include "http/as.h"

namespace Webbo {

// A transfer that failed, or an answer of 400 and above. The body holds at most its first 256 letters.
class HttpException : public Engine::Error {
public:
    HttpException(std::string message, std::string url, std::int64_t code, HeaderMap headers = {},
                  std::string body = {})
        : HttpException("HttpException", std::move(message), std::move(url), code, std::move(headers),
                        std::move(body)) {}

    const std::string& Url() const { return _url; }
    std::int64_t Code() const { return _code; }
    const HeaderMap& Headers() const { return _headers; }
    const std::string& Body() const { return _body; }

protected:
    HttpException(std::string_view kind, std::string message, std::string url, std::int64_t code, HeaderMap headers,
                  std::string body)
        : Error(kind, std::move(message)),
          _url(std::move(url)),
          _code(code),
          _headers(std::move(headers)),
          _body(std::move(body)) {}

private:
    std::string _url;
    std::int64_t _code;
    HeaderMap _headers;
    std::string _body;
};

// What was asked for under a condition is still the same.
class NotModifiedException final : public HttpException {
public:
    NotModifiedException(std::string url, std::string message, HeaderMap headers)
        : HttpException("NotModifiedException", std::move(message), std::move(url), 304, std::move(headers), {}) {}
};

}
