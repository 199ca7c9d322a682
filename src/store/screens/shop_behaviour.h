/*
 * Declares the hub layout that answers to TabType::Shop and otherwise behaves as LayoutBehaviour
 * does.
 */
#pragma once

#include "hub/screens/layout_behaviour.h"

namespace Tavren::Ui {

// The shop.
class ShopBehaviour final : public LayoutBehaviour {
public:
    Models::TabType Type() const override { return Models::TabType::Shop; }
    void SetActive(Models::TabOptions args) override;
};

}
