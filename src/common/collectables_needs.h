#pragma once

#include "framework/ui_service.h"
#include "model/forward.h"

namespace Tavren::Services {

// A screen that needs counters of the currency bar: they are drawn above it. Other screens need none.
struct ICollectablesNeeds {
    virtual ~ICollectablesNeeds() = default;
    virtual std::vector<Models::CollectableType> NeededCollectables() const = 0;
    // Null: what it needs never changes.
    virtual Engine::Stream<Engine::Unit>* NeedsChangedListener() { return nullptr; }
    // Whether it gets them above those other screens, oldest first. Most do only while they are alone.
    virtual bool NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>& others) const {
        return others.empty();
    }
};

// A screen that leaves the counters to a dialog of its own right above it.
struct ILendsCollectables {
    virtual ~ILendsCollectables() = default;
};

// A screen that explains others: the counters stay as the screen below it needs them.
struct ILeavesCollectables {
    virtual ~ILeavesCollectables() = default;
};

}
