#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// One step of an event's chain: what it pays, and whether it is done.
class EventChainView : public Lumo::InjectContextBehaviour {
public:
    virtual void Render(Models::Shared<Models::EventReward> reward, bool isComplete);
};

}
