#pragma once

#include <optional>
#include <string>

#include "engine/web/web_request.h"
#include "http/http_exception.h"
#include "http/request.h"

// Reads a finished request of the engine.
namespace Webbo {

std::optional<HttpException> AsException(const Engine::WebRequest& request);
// The first letters of a text, or what else has come, such as "Texture(64x64)".
std::string AsStringBody(const Engine::WebRequest& request, std::size_t bodySize = 256);
// For logs: cookies are masked.
std::string AsJson(const Engine::WebRequest& request, std::size_t bodySize = 256);
std::string AsJson(const HttpException& exception);

// All that aren't instructions for the client itself; a later one of the same name counts.
void AppendHeaders(Engine::WebRequest& request, const HeaderList& headers);

bool LocalOrCached(const Engine::WebRequest& request);
bool Success(const Engine::WebRequest& request);
bool Redirect(const Engine::WebRequest& request);
bool NotModified(const Engine::WebRequest& request);

// "***" for those that say who somebody is.
std::string MaskedHeader(const std::string& name, const std::string& value);

}
