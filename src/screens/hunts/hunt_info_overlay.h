/*
 * Declares the hunt's info overlay, whose button leads to the dice game.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct IEventsService;
}

namespace Tavren::Ui {

// What the hunt is about, and where keys are.
class HuntInfoOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // The argument is not used; the content depends on the events service alone.
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    // Ends once the board is open; the closing is handled by a subscription.
    Engine::Task<> OnDiceButtonClick();

    FIELD(Engine::Text, _closeText);
    FIELD(ContextButtonBehaviour, _diceGameButtonView);
    FIELD(Engine::SceneObject, _luckyRidePanel);
    INJECT(Services::IEventsService, _eventsService);
};

}
