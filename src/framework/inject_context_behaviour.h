#pragma once

#include "engine/scene/object.h"
#include "framework/context.h"

namespace Lumo {

enum class InjectType { Context, Fields };

// Base of every scene behaviour that uses services. The context and INJECT fields are there from the start. When it
// wakes it looks all of them up, so that a missing one shows at once; its own work begins in OnInjectComplete, which a
// view that is rendered before it has woken still has before it.
class InjectContextBehaviour : public Engine::Behaviour {
public:
    IContext& Context() const;
    // Looks them up now. Waking does both.
    void Inject(InjectType type);

protected:
    virtual void OnInjectComplete() {}

private:
    void OnWake() final;
};

}
