#pragma once

#include "hub/screens/layout_behaviour.h"

namespace Tavren::Ui {

// All cars, and the selected one.
class GarageBehaviour final : public LayoutBehaviour {
public:
    Models::TabType Type() const override { return Models::TabType::Garage; }
    void SetActive(Models::TabOptions args) override;
};

}
