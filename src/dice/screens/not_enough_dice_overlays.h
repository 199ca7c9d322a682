#pragma once

#include "offers/screens/not_enough_supply_overlay.h"

namespace Tavren::Ui {

// The player wants to throw a die and has none.
class NotEnoughSimpleDiceOverlay final : public NotEnoughSupplyOverlay {
public:
    NotEnoughSimpleDiceOverlay();
};

class NotEnoughMagicDiceOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();

    FIELD(Engine::Button, _closeButton);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(ContextButtonBehaviour, _shopButton);
    FIELD(Engine::Text, _shopButtonText);
    INJECT(Services::ITabsService, _tabsService);
};

}
