#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// The steps of an event's chain in a row, after a race of one of them.
class EventProgressRewardView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::EventResult> result);
    Engine::Task<> RenderResultAsync();  // the step just raced says whether it is passed
};

}
