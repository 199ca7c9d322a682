#include "http/decorators.h"

#include "engine/core/error.h"
#include "engine/core/text.h"
#include "http/internal_headers.h"

using Engine::Any;

namespace Webbo {

HeaderList BaseVerb::Headers() const {
    if (!_hasProgress) return {};
    return {{InternalHeaders::ProgressObject, Box(_progress)}};
}

Basic::Basic(RequestPtr next, const std::string& userName, const std::string& password)
    : Decorator(std::move(next), "Basic", {{"Authorization", "Basic " + Engine::ToBase64(userName + ":" + password)}}) {
}

Bearer::Bearer(RequestPtr next, const std::string& token)
    : Decorator(std::move(next), "Bearer", {{"Authorization", "Bearer " + token}}) {}

namespace {

HeaderList CacheHeaders(Storage storage, Engine::Duration maxAge) {
    const char* const flag = storage == Storage::Memory ? InternalHeaders::MemoryCacheEnabled
                             : storage == Storage::Disk ? InternalHeaders::DiskCacheEnabled
                                                        : InternalHeaders::NativeCacheEnabled;
    HeaderList headers = {{flag, true}};
    const std::int64_t milliseconds = maxAge.Ticks / (Engine::Duration::TicksPerSecond / 1000);
    if (maxAge != Engine::Duration())
        headers.emplace_back(InternalHeaders::CacheItemMaxAge, Engine::SaturateToInt32(double(milliseconds)));
    return headers;
}

}

Cache::Cache(RequestPtr next, Storage storage, Engine::Duration maxAge)
    : Decorator(std::move(next), "Cache", CacheHeaders(storage, maxAge)) {}

Cancel::Cancel(RequestPtr next, Engine::CancellationToken token)
    : Decorator(std::move(next), "Cancel", {{InternalHeaders::CancelToken, Box(std::move(token))}}) {}

Code::Code(RequestPtr next)
    : Decorator(std::move(next), "Code", {{"Accept", "*/*"}, {InternalHeaders::ResponseCodeOnly, true}}) {}

Match::Match(RequestPtr next, Condition condition)
    : Decorator(std::move(next), "Match", {}), _condition(std::make_shared<Condition>(std::move(condition))) {}

std::string Match::TypeAsString(If type) {
    switch (type) {
        case If::Match:
            return "If-Match";
        case If::NoneMatch:
            return "If-None-Match";
        case If::UnmodifiedSince:
            return "If-Unmodified-Since";
        case If::ModifiedSince:
            return "If-Modified-Since";
    }
    throw Engine::NotImplementedException();
}

HeaderList Match::Headers() const {
    HeaderList headers;
    if (!_condition->Value.empty()) headers.emplace_back(TypeAsString(_condition->Type), _condition->Value);
    headers.emplace_back(InternalHeaders::ConditionObject, Any::Object(_condition));
    return headers;
}

Request Fluent::Get(ProgressPtr progress) const {
    return With<Webbo::Get>(std::move(progress));
}
Request Fluent::Post(ProgressPtr progress) const {
    return With<Webbo::Post>(std::move(progress));
}
Request Fluent::Put(ProgressPtr progress) const {
    return With<Webbo::Put>(std::move(progress));
}
Request Fluent::Patch(ProgressPtr progress) const {
    return With<Webbo::Patch>(std::move(progress));
}
Request Fluent::Delete(ProgressPtr progress) const {
    return With<Webbo::Delete>(std::move(progress));
}
Request Fluent::Create(ProgressPtr progress) const {
    return With<Webbo::Create>(std::move(progress));
}
Request Fluent::Basic(const std::string& userName, const std::string& password) const {
    return With<Webbo::Basic>(userName, password);
}
Request Fluent::Bearer(const std::string& token) const {
    return With<Webbo::Bearer>(token);
}
Request Fluent::Cache(Storage storage, Engine::Duration maxAge) const {
    return With<Webbo::Cache>(storage, maxAge);
}
Request Fluent::Cancel(Engine::CancellationToken token) const {
    return With<Webbo::Cancel>(std::move(token));
}
Request Fluent::Code() const {
    return With<Webbo::Code>();
}
Request Fluent::Match(Condition condition) const {
    return With<Webbo::Match>(std::move(condition));
}
Request Fluent::Hook(Callback<> callback) const {
    return With<Webbo::Hook<>>(std::move(callback));
}

}
