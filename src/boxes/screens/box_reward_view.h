#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// The panel that says what a box may hold.
class BoxRewardView final : public Lumo::InjectContextBehaviour {
public:
    void Render(Models::Shared<Models::Box> box);
};

}
