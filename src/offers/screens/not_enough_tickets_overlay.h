/*
 * Declares the tickets overlay and the two streams that report which way the player took.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// An event asks for a ticket that the player lacks.
class NotEnoughTicketsOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // Emits after the overlay has closed and the shop tab is selected.
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    // Emits once the ticket is credited, while the overlay is still open.
    Engine::Stream<Engine::Unit>& UseAdsListener() { return _onUseAdsSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onUseAdsSubject;
};

}
