#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/offers.h"

namespace Tavren::Ui {

// Gems are missing: it leads to the packs.
class NotEnoughHardOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
