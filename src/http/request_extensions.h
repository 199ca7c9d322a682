#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "http/context.h"
#include "http/internal_headers.h"
#include "http/request.h"

// Turns a chain of links into what one transfer needs.
namespace Webbo {

// From the outermost link to the innermost.
std::vector<const IRequest*> LeftToRight(const IRequest& request);

// The innermost one counts. Without any they raise an invalid operation.
std::string ResolveVerb(const IRequest& request);
std::string ResolveUrl(const IRequest& request);   // files for "assets://"
std::string ResolveBody(const IRequest& request);  // empty for none
// All headers of all links, the outermost first; the same one may come more than once.
HeaderList ResolveHeaders(const IRequest& request);

// The first header of exactly that name; nothing when there is none.
Engine::Any FindHeader(const HeaderList& headers, std::string_view name);
// A value of another type raises an invalid-cast error.
template <class T>
T FetchHeader(const HeaderList& headers, std::string_view name, T fallback = {}) {
    const Engine::Any value = FindHeader(headers, name);
    if (value.IsNothing()) return fallback;
    if constexpr (std::same_as<T, bool>)
        return value.AsFlag();
    else if constexpr (std::integral<T>)
        return T(value.AsInteger());
    else
        return Unbox<T>(value);
}

bool IsMemoryCacheEnabled(const IRequest& request);
int FetchCacheItemMaxAge(const IRequest& request);
Engine::CancellationToken FetchCancelToken(const IRequest& request);
std::shared_ptr<Condition> FetchConditionObject(const IRequest& request);  // null without one
void CallOnBeforeRequestSent(const IRequest& request, Engine::WebRequest& webRequest);
void CallOnResponseReceived(const IRequest& request, Engine::WebRequest& webRequest);

// For logs: keys and cookies are masked, long bodies cut.
std::string AsJson(const IRequest& request, std::size_t bodySize = 256);

// Invalid operations when the context knows none for the chain.
AwaiterPtr ResolveAwaiter(const RequestPtr& request, const ResultType& type, const Context& context);
// Bodies are made while there is only the innermost link; results are mapped for the outermost one that has a mapper.
const IMapper& ResolveBodyMapper(std::string_view kind, const Context& context);
const IMapper& ResolveResultMapper(const IRequest& request, const Context& context);

}
