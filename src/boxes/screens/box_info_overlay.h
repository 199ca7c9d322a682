/*
 * Declares the overlay that is rendered with one box and subscribes its close button once
 * injection is complete.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/box.h"

namespace Tavren::Ui {

// What a box may hold.
class BoxInfoOverlay final : public Services::BaseOverlay<Models::Box> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Box> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
