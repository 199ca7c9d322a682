#pragma once

#include "base/overlay.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// How often a workout trains what.
class RouletteLootRatesOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    std::string Rates() const;

    FIELD(Engine::Text, _lootRatesValueText);
    std::string _trainingTokenStr;  // the heading of a surface
};

}
