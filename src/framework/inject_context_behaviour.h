#pragma once

#include "engine/scene/object.h"
#include "framework/context.h"

namespace Lumo {

enum class InjectType { Context, Fields };

// Base of every scene behaviour that uses services. When it wakes it gets the context and its INJECT fields; its own
// work begins in OnInjectComplete.
class InjectContextBehaviour : public Engine::Behaviour {
public:
    IContext& Context() const { return *_context; }
    // Can be repeated. Views that may be rendered before they ever woke call it at the start of their render:
    // Inject(InjectType::Context), then Inject(InjectType::Fields).
    void Inject(InjectType type);

protected:
    virtual void OnInjectComplete() {}

private:
    void OnWake() final;

    IContext* _context = nullptr;
};

}
