#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/car.h"

namespace Tavren::Ui {

// A car and what it can do.
class CarInfoOverlay final : public Services::BaseOverlay<Models::Car> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Car> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
