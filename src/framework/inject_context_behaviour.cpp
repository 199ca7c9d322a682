/*
 * Looks up what a behaviour needs when it wakes: first the context, then the service fields. The
 * derived class gets its turn only after both.
 */
#include "framework/inject_context_behaviour.h"

#include "engine/core/container.h"
#include "engine/core/format.h"
#include "engine/core/type_name.h"
#include "framework/logger_service.h"
#include "framework/unsafe_context_container.h"

namespace Lumo {

void InjectContextBehaviour::OnWake() {
    Inject(InjectType::Context);
    Inject(InjectType::Fields);
    OnInjectComplete();
}

IContext& InjectContextBehaviour::Context() const {
    return UnsafeContextContainer::Instance().UnsafeContextInstance();
}

void InjectContextBehaviour::Inject(InjectType type) {
    if (type == InjectType::Context) {
        // Called for the look-up alone; the result isn't needed here.
        Context();
        return;
    }
    const double start = Engine::Clock::Monotonic();
    bool hasAny = false;
    for (Engine::FieldBase* field : Fields().All()) {
        // The cast below is valid only for service fields, so other kinds must be skipped first.
        if (field->Kind() != Engine::FieldKind::Service) continue;
        static_cast<const Engine::ServiceFieldBase&>(*field).LookUp();
        hasAny = true;
    }
    // Behaviours without service fields log nothing. The time is cut to whole milliseconds: 0.0123
    // seconds give 12ms.
    if (hasAny)
        Context().Logger().Verbose(Engine::Format("[Inject]: {0}({1}ms)", Engine::ShortTypeName(typeid(*this)),
                                                  int((Engine::Clock::Monotonic() - start) * 1000.0)));
}

}
