#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/event.h"

namespace Tavren::Ui {

// The rules of an event and all that it pays.
class EventInfoOverlay final : public Services::BaseOverlay<Models::EventSocket> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::EventSocket> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
