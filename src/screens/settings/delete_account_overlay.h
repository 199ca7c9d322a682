#pragma once

#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// What deleting means for a game that keeps everything on the device.
class DeleteAccountOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // The player has confirmed it, and the dialog is gone.
    Engine::Stream<Engine::Unit>& ActionClickedListener() { return _onActionClickedSubject; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionButtonClick();

    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::Button, _cancelButton);
    Engine::Once _confirmed;
    Engine::Subject<Engine::Unit> _onActionClickedSubject;
};

}
