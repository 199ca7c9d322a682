/*
 * Converts between typed values and transfer bytes. On the way out, AsBody treats a null value as
 * an empty body, except in the header mappers, whose shared AsBody raises. On the way back, text
 * and JSON need a boxed string, while the header mappers look for a boxed HeaderMap and otherwise
 * give an empty or zero result. The mappers hold no state of their own.
 */
#include "http/mappers.h"

#include "engine/core/error.h"
#include "engine/core/json.h"
#include "engine/core/text.h"

using namespace Engine;

namespace Webbo {

namespace {

// The cast from void is unchecked, so the exact type is compared first; nothing but std::string
// passes.
const std::string& TextOf(const ResultType& type, const void* value) {
    if (*type.Type != typeid(std::string)) throw InvalidCastException("The body is no text.");
    return *static_cast<const std::string*>(value);
}

}

std::string NopMapper::AsBody(const ResultType& type, const void* value) const {
    return value ? TextOf(type, value) : "";
}

Any NopMapper::FromResult(const Any& result, const ResultType& type) const {
    result.AsObject<std::string>();  // raises for anything else
    return result;
}

std::string Utf8TextMapper::AsBody(const ResultType& type, const void* value) const {
    return value ? TextOf(type, value) : "";
}

Any Utf8TextMapper::FromResult(const Any& result, const ResultType& type) const {
    result.AsObject<std::string>();  // raises for anything else
    return result;
}

std::string Utf8JsonUtilityMapper::AsBody(const ResultType& type, const void* value) const {
    if (!value) return "";
    if (!type.Json) throw ArgumentException("The body has no JSON form.", "value");
    return WriteJson(*type.Json, value, JsonProfile::Plain);
}

// A boxed HeaderMap, or a type without a JSON description, raises before anything is built; Make
// then supplies the storage that ReadJson fills.
Any Utf8JsonUtilityMapper::FromResult(const Any& result, const ResultType& type) const {
    const auto bytes = TryUnbox<std::string>(result);
    if (!bytes || !type.Json) throw InvalidOperationException();
    return type.Make([&](void* value) { ReadJson(*type.Json, value, *bytes, JsonProfile::Service); });
}

std::string ResultMapper::AsBody(const ResultType& type, const void* value) const {
    throw InvalidCastException("A request for headers has no body.");
}

Any HeadersMapper::FromResult(const Any& result, const ResultType& type) const {
    const auto headers = TryUnbox<HeaderMap>(result);
    return headers ? Box(*headers) : Any();
}

// A missing header, or a value that ParseInteger can't read, gives 0, so 0 doesn't prove an empty
// answer.
Any ContentLengthMapper::FromResult(const Any& result, const ResultType& type) const {
    const auto headers = TryUnbox<HeaderMap>(result);
    const auto length = headers ? headers->find("Content-Length") : HeaderMap::const_iterator();
    if (!headers || length == headers->end()) return Box(std::int64_t(0));
    return Box(ParseInteger(length->second).value_or(0));
}

Any ContentTypeMapper::FromResult(const Any& result, const ResultType& type) const {
    const auto headers = TryUnbox<HeaderMap>(result);
    const auto contentType = headers ? headers->find("Content-Type") : HeaderMap::const_iterator();
    return Box(headers && contentType != headers->end() ? contentType->second : std::string());
}

}
