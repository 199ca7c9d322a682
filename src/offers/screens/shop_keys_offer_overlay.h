#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/offers.h"

namespace Tavren::Ui {

// Keys for the hunt. True: some were bought; false: it was closed.
class ShopKeysOfferOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Stream<bool>& ResultListener() { return _onResultSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<bool> _onResultSubject;
};

}
