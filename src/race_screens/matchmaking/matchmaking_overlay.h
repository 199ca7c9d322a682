#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"

namespace Tavren::Ui {

// Rivals join one after another; then it closes by itself.
class MatchmakingOverlay final : public Services::BaseOverlay<Models::MatchmakingContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::MatchmakingContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
