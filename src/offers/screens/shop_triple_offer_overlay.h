#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/offers.h"

namespace Tavren::Ui {

// Three packs of gems for a player who lacks some. True: one was bought; false: it was closed.
class ShopTripleOfferOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Stream<bool>& ResultListener() { return _onResultSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<bool> _onResultSubject;
};

}
