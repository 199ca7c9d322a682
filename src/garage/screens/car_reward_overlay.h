#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/car.h"

namespace Tavren::Ui {

// Cards for a car that the player has already.
class CarRewardOverlay final : public Services::BaseOverlay<Models::CarRewardResult> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::CarRewardResult> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
};

}
