/*
 * Declares an overlay with a close button as its single field; the button is wired in
 * OnInjectComplete, not on render.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/roulette.h"

namespace Tavren::Ui {

// Dumbbells turn into skill.
class RouletteOverlay final : public Services::BaseOverlay<Models::RouletteContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::RouletteContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
