#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"

namespace Tavren::Ui {

// The pilot got better: what grew is counted up.
class PilotUpgradeResultOverlay final : public Services::BaseOverlay<Models::PilotUpgradeResultContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::PilotUpgradeResultContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
