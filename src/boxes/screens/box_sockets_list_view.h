#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// One slot for a box.
class BoxSocketView final : public Lumo::InjectContextBehaviour {
public:
    const Models::Shared<Models::BoxSocket>& BoxSocket() const { return _boxSocket; }  // rendered last

private:
    Models::Shared<Models::BoxSocket> _boxSocket;
};

// The hub's row of box slots.
class BoxSocketsListView final : public Lumo::InjectContextBehaviour {
public:
    void Render();
    void RenderSocketsLightAnim();  // a light runs over the boxes
    // Null: no view shows that slot.
    BoxSocketView* GetView(const Models::BoxSocket& socket) const;
};

}
