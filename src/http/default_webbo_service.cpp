#include "http/default_webbo_service.h"

#include "engine/core/error.h"
#include "engine/core/json.h"
#include "engine/core/type_name.h"
#include "http/context.h"

using namespace Engine;

namespace Lumo {

void DefaultWebboLogger::Log(std::string_view message) {
    _logger.Debug("[Http/s]: " + std::string(message));
}

std::string DefaultUtf8JsonMapper::AsBody(const Webbo::ResultType& type, const void* value) const {
    if (!value) return "";
    if (!type.Json || (type.Json->Kind != ValueKind::Record && type.Json->Kind != ValueKind::Pointer))
        throw ArgumentException(FullTypeName(*type.Type) + " is not marked as a record", "value");
    return WriteJson(*type.Json, value, JsonProfile::Service);
}

Any DefaultUtf8JsonMapper::FromResult(const Any& result, const Webbo::ResultType& type) const {
    // An answer without a body brings its headers instead.
    const auto bytes = Webbo::TryUnbox<std::string>(result);
    if (!bytes) throw InvalidOperationException("can't deserialize result (no body) as json");
    if (!type.Json) throw InvalidOperationException(FullTypeName(*type.Type) + " has no JSON form");
    return type.Make([&](void* value) { ReadJson(*type.Json, value, *bytes, JsonProfile::Service); });
}

Task<> DefaultWebboService::InitializeAsync() {
    if (_running) return _running->Task();
    if (_isInitialized) return {};
    _logger.Info("[Webbo]: Initializing context...");
    const Completion<> ready;
    const auto onContextReady = [this, ready] {
        _isInitialized = true;
        _running.reset();
        ready.Succeed();
    };
    const auto onBeforeInstantiate = [this](Webbo::Context::Builder& builder) {
        builder.WithLogger(std::make_shared<DefaultWebboLogger>(_logger));
        builder.WithMapper("Json", std::make_shared<DefaultUtf8JsonMapper>());
    };
    Webbo::Context::InitializeDefault(Version, onContextReady, onBeforeInstantiate, InflateMultiplier);
    _running = ready;
    return ready.Task();
}

}
