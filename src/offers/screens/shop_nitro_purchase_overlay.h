/*
 * Declares an overlay that needs no arguments beyond a UnitRef and reports a purchase through a
 * stream. The stream belongs to the overlay, so its reference must not outlive it.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// Nitro for money or for an advertisement.
class ShopNitroPurchaseOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<Engine::Unit>& NitroPurchasedListener() { return _onNitroPurchasedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Engine::Unit> _onNitroPurchasedSubject;
};

}
