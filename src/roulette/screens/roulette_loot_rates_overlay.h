/*
 * Declares the overlay that lists roulette chances; the text is computed on each render from the
 * parameters.
 */
#pragma once

#include "base/overlay.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// How often a workout trains what.
class RouletteLootRatesOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    // Reads the heading format from _trainingTokenStr, so it may only be called after RenderAsync
    // has filled that member.
    std::string Rates() const;

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _titleLootRatesText);
    FIELD(Engine::Text, _lootRatesValueText);
    FIELD(Engine::Text, _descriptionText);
    FIELD(Engine::Button, _closeButton);
    std::string _trainingTokenStr;  // the heading of a surface
};

}
