/*
 * Declares an overlay whose only field is its close button, wired in OnInjectComplete; nothing of
 * the rendered context is kept in a member.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"

namespace Tavren::Ui {

// A new car drives in.
class CarResearchResultOverlay final : public Services::BaseOverlay<Models::CarResearchResultContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::CarResearchResultContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
