/*
 * Declares the overlay with its two ways out and a stream that reports when one is taken. The
 * report comes before the overlay closes, so a listener hears of it while the overlay is still
 * open.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct IEventsService;
struct ITabsService;
}

namespace Tavren::Ui {

// Where dumbbells come from. It tells when the player goes there.
class NotEnoughDumbbellsOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<Engine::Unit>& ActionListener() { return _onActionSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnDiceButtonClick();
    Engine::Task<> OnRaceButtonClick();

    FIELD(Engine::Text, _notesText);
    FIELD(ContextButtonBehaviour, _diceButton);
    FIELD(ContextButtonBehaviour, _raceButton);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IEventsService, _eventsService);

    // Shared by both click handlers, so one departure blocks the other.
    Engine::Latch _leaving;
    Engine::Subject<Engine::Unit> _onActionSubject;
};

}
