#include "framework/unsafe_context_container.h"

#include "engine/core/container.h"
#include "engine/scene/fields.h"
#include "framework/context.h"

namespace Lumo {

namespace {
[[maybe_unused]] const bool areServicesKnown = [] {
    Engine::Detail::ServiceByType = [](std::type_index interface) {
        return UnsafeContextContainer::Instance().Container().Resolve(interface);
    };
    return true;
}();
}

UnsafeContextContainer& UnsafeContextContainer::Instance() {
    static UnsafeContextContainer instance;
    return instance;
}

Engine::Container& UnsafeContextContainer::Container() {
    if (!_container) _container = std::make_unique<Engine::Container>();
    return *_container;
}

IContext& UnsafeContextContainer::UnsafeContextInstance() {
    if (!_unsafeInstance) _unsafeInstance = &Container().Get<IContext>();
    return *_unsafeInstance;
}

void UnsafeContextContainer::Dispose() {
    _unsafeInstance = nullptr;
    _container.reset();
}

}
