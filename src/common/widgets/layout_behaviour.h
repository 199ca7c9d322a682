#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/hub.h"

namespace Tavren::Ui {

// Base of the hub's pages, one for each tab. A page calls this SetActive first and does its own work when it is the one
// that was selected.
class LayoutBehaviour : public Lumo::InjectContextBehaviour {
public:
    virtual Models::TabType Type() const = 0;
    virtual void SetActive(Models::TabOptions args) { Object().SetActive(TrySetActive(args)); }
    bool TrySetActive(const Models::TabOptions& args) const { return args.Type == Type(); }  // changes nothing
};

}
