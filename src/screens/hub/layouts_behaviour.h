#pragma once

#include "common/widgets/layout_behaviour.h"

namespace Tavren::Ui {

// The hub's pages, of which one is shown. They sleep until they are selected for the first time.
class LayoutsBehaviour final : public Engine::Behaviour {
public:
    void Render(Models::TabOptions args);

private:
    LIST_FIELD(LayoutBehaviour, _layoutViews);
};

}
