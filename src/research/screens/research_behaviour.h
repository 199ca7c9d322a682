#pragma once

#include "hub/screens/layout_behaviour.h"

namespace Tavren::Ui {

// The road that every cup moves the player along.
class ResearchBehaviour final : public LayoutBehaviour {
public:
    Models::TabType Type() const override { return Models::TabType::Research; }
    void SetActive(Models::TabOptions args) override;
};

}
