#pragma once

#include "base/overlay.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// What a workout is, and how to pay for one.
class RouletteInfoOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Text, _closeText);
    FIELD(Engine::Button, _openLootRatesButton);
};

}
