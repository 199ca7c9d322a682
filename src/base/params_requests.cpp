/*
 * Builds a JSON GET request from decorators that add the headers, and a hook that sets the time
 * limit.
 */
#include "base/params_requests.h"

#include "engine/web/web_request.h"
#include "http/request_types.h"

namespace Lumo {

Webbo::Request ParamsRequest(const std::string& url, const std::string& group, double timeout) {
    // Captured by value, since the hook runs after this function has returned.
    const auto limit = [timeout](Engine::WebRequest& request) { request.SetTimeout(timeout); };
    return Webbo::Json(url)
        .Get()
        .With<Encoding>(EncodingType::Gzip)
        .With<Group>(group)
        .Hook({.OnBeforeRequestSent = limit, .OnResponseReceived = {}});
}

}
