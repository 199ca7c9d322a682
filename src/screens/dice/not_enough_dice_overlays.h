#pragma once

#include "screens/buying/not_enough_supply_overlay.h"

namespace Tavren::Ui {

// The player wants to throw a die and has none.
class NotEnoughSimpleDiceOverlay final : public NotEnoughSupplyOverlay {
public:
    NotEnoughSimpleDiceOverlay();
};

class NotEnoughMagicDiceOverlay final : public Services::BaseOverlay<Models::UnitRef> {
private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();

    FIELD(ContextButtonBehaviour, _shopButton);
    INJECT(Services::ITabsService, _tabsService);
};

}
