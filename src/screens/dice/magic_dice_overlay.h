/*
 * Declares the overlay in which the number for a magic die is picked. The number comes through
 * SelectListener after closing, so a caller subscribes before the player can tap; leaving for the
 * shop emits nothing there.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct ITabsService;
}

namespace Tavren::Ui {

// The number of a magic die is the player's choice.
class MagicDiceOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<int>& SelectListener() { return _selectSubject; }  // once the screen has closed
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();
    Engine::Task<> OnSelectNumber(int number);

    FIELD(ContextButtonBehaviour, _shopButton);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _dicesAmountText);
    FIELD(Engine::Text, _infoText);
    FIELD(Engine::SceneObject, _shopButtonLayout);
    FIELD(Engine::SceneObject, _lockedLayout);
    // In the order of their numbers, since the index plus one is emitted.
    LIST_FIELD(Engine::Button, _numberButtons);
    INJECT(Services::ITabsService, _tabsService);

    // Shared by the number buttons and the shop button: whichever is tapped first shuts out the
    // other.
    Engine::Once _closing;
    Engine::Subject<int> _selectSubject;
};

}
