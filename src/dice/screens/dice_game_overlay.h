#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/dice.h"

namespace Tavren::Ui {

// The dice board.
class DiceGameOverlay final : public Services::BaseOverlay<Models::DiceGameContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::DiceGameContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
