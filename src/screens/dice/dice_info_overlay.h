/*
 * Declares an overlay that needs no data: its UnitRef argument goes unused, and one text is all it
 * binds.
 */
#pragma once

#include "base/overlay.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// How the dice board is played.
class DiceInfoOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    FIELD(Engine::Text, _closeText);
};

}
