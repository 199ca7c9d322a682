#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// Where dumbbells come from. It tells when the player goes there.
class NotEnoughDumbbellsOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<Engine::Unit>& ActionListener() { return _onActionSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Engine::Unit> _onActionSubject;
};

}
